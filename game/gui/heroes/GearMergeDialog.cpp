#include "framework/device/SoundsManager.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/widgets/HeroSigns.h"
#include "game/heroes/GearTexts.h"

namespace QV::Gui {

// Shows how gear is merged: three pieces fly together, and a better one comes out of the flash. The first tap skips to
// the end, the next one closes the dialog.
class GearMergeDialog : public GUIDialog {
 public:
  NEEDS(m_Gear)
  void ShowFor(const GearMerged& merged) {
    m_Merged = merged;
    ShowDialog();
  }

  void Initialize() override {
    const AttachmentRaw &first = m_Merged.pieces[0], better{first.id, first.quality + 1};
    m_Gained = gearGains(*m_Localization, *m_Merged.hero, *m_Gear, first);
    m_Title->setText(translated("ID_Merging"));
    m_Result->showPiece(better);
    m_Name->setText(Meta::gearName(*m_Localization, better));
    const Color color = DataPresets::preset<DataPresets::GearQualityPreset>(std::to_string(better.quality)).color;
    for (auto& ring : m_Rings) ring->object().below<Image>()->setColor(color);
    m_Pieces->show(
        3, [this](int i, Object& piece) { piece.get<WAItemRecordGui>()->showPiece(m_Merged.pieces[size_t(i)]); });
    m_Gains->show(int(m_Gained.size()), [this](int i, Object& line) {
      line.below<Label>()->setText(m_Gained[size_t(i)].text);
      line.setLocalScale(Vector3::one());
    });
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    play();
  }
  void onDisabled() override {
    m_Show.kill();
    muteMusic(false);
    GUIDialog::onDisabled();
  }
  void goOn() {
    if (m_Show.isActive()) m_Show.complete();
    else HideDialog();
  }
  void OnBack() override { goOn(); }
  FIELDS(m_Title, m_Pieces, m_Result, m_Flash, m_Name, m_Rings, m_Gains, m_Tap)

 private:
  void play() {
    constexpr float MEET = 0.6f, FLASH = 1.08f, GAINS = 2, NEXT = 0.2f;  // seconds
    m_Show = Sequence(this);
    for (int i = 0; i < 3; i++) gather(m_Pieces->tile(i), 270.f * float(i - 1), MEET);
    Object& result = m_Result->object();
    result.setLocalScale({0, 0, 1});
    m_Show.insert(FLASH, scaleTo(result, 1.5f, 0.2f).ease(Ease::OutBack));
    m_Show.insert(FLASH + 0.2f, scaleTo(result, 1, 0.7f).ease(Ease::OutSine));
    burst(FLASH - 0.1f);
    for (int i = 0; i < int(m_Rings.size()); i++) ring(*m_Rings[size_t(i)], FLASH + 0.2f * float(i));
    come(*m_Name, FLASH + 0.3f);
    m_Show.callAt(FLASH + 0.25f, [this] { reveal(*m_Title, translated("ID_Success"), 0.05f); });
    for (int i = 0; i < int(m_Gained.size()); i++) {
      const bool isSkill = m_Gained[size_t(i)].isSkill;
      const float at = GAINS + NEXT * float(i);
      fly(*m_Gains->tile(i).below<Label>(), at);
      if (isSkill) pulse(m_Gains->tile(i), at + 0.2f);
      m_Show.callAt(at, [this, isSkill] { PlaySound(SoundEntryBase::named(isSkill ? "GearSkill" : "GearGain")); });
    }
    come(*m_Tap, GAINS + 0.8f);
    m_Show.unscaled();
    PlaySound(SoundEntryBase::named("GearMerged" + std::to_string(m_Merged.pieces[0].quality + 1)));
    muteMusic(true);
    m_Show.callAt(GAINS + 0.8f, [this] { muteMusic(false); });
  }
  void muteMusic(bool isMuted) {
    if (m_SoundsManager) m_SoundsManager->MuteMusic(isMuted);
  }
  // A piece comes from outside to its place, and then flies into the middle.
  void gather(Object& piece, float place, float meets) {
    Rect& rect = *piece.rect();
    auto& look = *piece.get<Group>();
    look.setAlpha(1);
    rect.setAnchoredPosition({place * 1.3f, 0});
    m_Show.insert(0, anchorXTo(rect, place, 0.4f).ease(Ease::OutSine));
    m_Show.insert(meets, anchorXTo(rect, 0, 0.5f).ease(Ease::InBack, 2.5f));
    m_Show.insert(meets + 0.45f, fadeTo(look, 0, 0.1f));
  }
  // A white hexagon bursts over the pieces, and the better one comes out of it.
  void burst(float at) {
    m_Flash->setAlpha(0);
    m_Flash->object().setLocalScale(Vector3::one() * 0.4f);
    m_Show.insert(at, fadeTo(*m_Flash, 0.9f, 0.1f));
    m_Show.insert(at, scaleTo(m_Flash->object(), 4, 0.7f).ease(Ease::OutCubic));
    m_Show.insert(at + 0.2f, fadeTo(*m_Flash, 0, 0.5f));
  }
  void ring(Group& ring, float at) {
    ring.setAlpha(0);
    ring.object().setLocalScale(Vector3::one() * 0.4f);
    m_Show.insert(at, fadeTo(ring, 0.7f, 0.15f));
    m_Show.insert(at, scaleTo(ring.object(), 4, 1).ease(Ease::OutSine));
    m_Show.insert(at + 0.4f, fadeTo(ring, 0, 0.6f));
  }
  void pulse(Object& line, float at) {
    constexpr float UP = 0.12f, DOWN = 0.4f;
    m_Show.insert(at, scaleTo(line, 1.2f, UP).ease(Ease::OutQuad));
    m_Show.insert(at + UP, scaleTo(line, 1, DOWN).ease(Ease::OutBack));
  }
  void fly(Label& line, float at) {
    constexpr float FROM = -400;
    Rect& rect = *line.object().rect();
    rect.setAnchoredPosition({FROM, 0});
    m_Show.insert(at, anchorXTo(rect, 0, 0.6f).ease(Ease::OutBack));
    come(line, at);
  }
  void come(Label& label, float at) {
    label.setAlpha(0);
    m_Show.insert(at, fadeTo(label, 1, 0.3f));
  }

  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  GearMerged m_Merged{};
  std::vector<Meta::GearGain> m_Gained;
  Sequence m_Show;
  Ref<Label> m_Title, m_Name, m_Tap;
  Ref<Image> m_Flash;
  Ref<Tiles> m_Pieces, m_Gains;
  Ref<WAItemRecordGui> m_Result;
  std::vector<Ref<Group>> m_Rings;
};
COMPONENT(GearMergeDialog)
OPERATION(GearMergeDialog, goOn)
OPENED_BY(GearMergeDialog, GearMerged)

}  // namespace QV::Gui
