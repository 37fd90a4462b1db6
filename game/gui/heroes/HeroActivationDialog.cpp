#include "engine/effects/Particles.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

// First the deed, then the feast: who can't be activated is not shown.
class HeroActivationDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends, SoundsManager* sounds) {
    m_LegendsManager = legends, m_SoundsManager = sounds;
  }
  void ShowFor(const Events::ActivateHero& wanted) {
    const std::optional<int> xp = wanted.hero->ClaimOrLevelUp();
    if (!xp) return;
    m_Hero = wanted.hero, m_Xp = *xp;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    const Color color = RaritiesGui::GetUiColor(int(m_Hero->rarity()));
    const bool isNew = m_Hero->level() <= 1;
    m_Model->show(HeroLook::of(*m_Hero));
    m_Glow->setShadowColor(color.withAlpha(0.6f));
    m_Banner->setColor(color);
    m_Title->setText(isNew ? Text("ID_Activated") : Text("ID_LevelX", m_Hero->level()));
    m_Name->setText(m_Hero->name());
    m_Won->setText(Text("ID_XPlayerPoints", m_Xp));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    play();
  }
  void goOn() {
    if (!m_IsPlaying) HideDialog();
  }
  void OnBack() override { goOn(); }
  FIELDS(m_Model, m_Glow, m_Banner, m_Title, m_Name, m_Won, m_Tap, m_Flash, m_Burst)

 private:
  // The banner and the name overshoot once; the model comes out of the light.
  void play() {
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(SoundEntryBase::named("HeroLevelUp"));
    m_IsPlaying = true;
    m_Tap->setActive(false);
    m_Flash->setAlpha(1);
    for (Object* part : {&m_Banner->object(), &m_Name->object(), &m_Won->object()})
      part->setLocalScale(Vector3::one() * 0.001f);
    m_Model->object().setLocalScale(Vector3::one() * 0.7f);
    m_Burst->play();
    Sequence(this)
        .append(fadeTo(*m_Flash, 0, 0.5f))
        .join(scaleTo(m_Model->object(), 1, 0.6f).ease(Ease::OutBack))
        .append(scaleTo(m_Banner->object(), 1, 0.35f).ease(Ease::OutBack))
        .append(scaleTo(m_Name->object(), 1, 0.3f).ease(Ease::OutBack))
        .append(scaleTo(m_Won->object(), 1, 0.25f).ease(Ease::OutBack))
        .call([this] {
          m_Model->cheer();
          m_Tap->setActive(true);
          m_IsPlaying = false;
        })
        .unscaled();
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<SoundsManager> m_SoundsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Xp = 0;
  bool m_IsPlaying = false;
  Ref<HeroImage> m_Model;
  Ref<Image> m_Glow, m_Banner;
  Ref<Label> m_Title, m_Name, m_Won;
  Ref<Object> m_Tap;
  Ref<Group> m_Flash;
  Ref<Particles> m_Burst;
};
COMPONENT(HeroActivationDialog)
OPERATION(HeroActivationDialog, goOn)
OPENED_BY(HeroActivationDialog, Events::ActivateHero)

}  // namespace QV::Gui
