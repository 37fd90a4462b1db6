#include "engine/effects/Particles.h"
#include "framework/core/SoundsManager.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

// First the deed, then the feast: who can't be activated is not shown.
class HeroActivationDialog : public GUIDialog {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ShowFor(const Events::ActivateHero& wanted) {
    const std::optional<int> xp = wanted.hero->ClaimOrLevelUp();
    if (!xp) return;
    m_Hero = wanted.hero;
    m_Xp = *xp;
    ShowDialog();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    const Color color = RaritiesGui::GetUiColor(int(m_Hero->rarity()));
    m_Model->show(HeroLook::of(*m_Hero));
    for (auto& image : m_RarityColored) image->setColor(color);
    m_Ground->setColor(mix(color, Color{0.1f, 0.02f, 0.3f}, 0.3f));
    m_Sparks->setColor(color);
    m_Glow->get<Image>()->setShadowColor(color.withAlpha(0.7f));
    m_Name->get<Label>()->setText(m_Hero->name());
    m_Rarity->object().below<Label>()->setText(m_Hero->rarityName() + " · " + m_Hero->heroClassName());
    m_Won->get<Label>()->setText(Text("ID_XPlayerPoints", m_Xp));
    m_Weapon->get<HeroWeaponGui>()->Initialize(m_Hero->usedWeapon());
    m_Active->get<HeroAbilityGui>()->Initialize(Text("ID_SpecialAbility"), abilityText(*m_Hero));
    m_Passive->get<HeroAbilityGui>()->Initialize(Text("ID_PassiveAbility"), passiveText(*m_Hero));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    if (m_SoundsManager) m_SoundsManager->MuteMusic(true);
    m_Turning = turnBy(*m_Rays, {0, 0, 360}, 50).ease(Ease::Linear).loops(-1).unscaled();
    play();
  }
  void onDisabled() override {
    if (m_SoundsManager) m_SoundsManager->MuteMusic(false);
    m_Turning.kill();
    m_Reveal.kill();
    for (auto& effect : {m_Sparks, m_Burst}) {
      effect->stop();
      effect->clear();
    }
    GUIDialog::onDisabled();
  }
  void goOn() {
    if (!m_Reveal.isActive()) HideDialog();
  }
  void OnBack() override { goOn(); }
  FIELDS(m_Rays, m_Ground, m_Light, m_Glow, m_Band, m_Banner, m_Left, m_Right, m_Hexes, m_Stage, m_Model, m_Flash,
         m_Sparks, m_Burst, m_Name, m_Rarity, m_Weapon, m_Active, m_Passive, m_Won, m_Tap, m_RarityColored,
         m_WhooshSound, m_NameWhooshSound, m_AbilityStarSound, m_TransitionSound, m_RiserPerRaritySound,
         m_ImpactPerRaritySound, m_FanfarePerRaritySound)

 private:
  enum Change { Alpha, Width, Height, Size, X, Y };
  struct Note {  // of the reveal
    int frame;   // when it begins; a frame is a sixtieth of a second
    Group& what;
    Change change;
    float to;
    int frames;  // how long it takes
    Ease ease = Ease::OutQuad;
  };

  // A band of light carries the news past, two others close behind him, and out of their clash he comes; then his name,
  // and what he can do.
  void play() {
    constexpr int NEWS = 22, CLASH = 100, HERO = 104, NAME = 164, BOXES = 200, BOX_EVERY = 18, TAP = 280, END = 296;
    const float side = object().rect()->size().x;
    const float size = std::min(1.16f, object().rect()->size().y / 2060);  // so that no hat is cut off
    begin({{0, *m_Light, Alpha, 0, 0},       {0, *m_Band, X, -side * 1.6f, 0}, {0, *m_Band, Height, 0.8f, 0},
           {0, *m_Banner, Size, 0, 0},       {0, *m_Banner, Alpha, 1, 0},      {0, *m_Left, X, -side * 1.3f, 0},
           {0, *m_Right, X, side * 1.3f, 0}, {0, *m_Left, Height, 1, 0},       {0, *m_Right, Height, 1, 0},
           {0, *m_Left, Alpha, 1, 0},        {0, *m_Right, Alpha, 1, 0},       {0, *m_Glow, Width, 0, 0},
           {0, *m_Stage, Size, 0, 0},        {0, *m_Flash, Alpha, 0, 0},       {0, *m_Name, Alpha, 0, 0},
           {0, *m_Name, X, 320, 0},          {0, *m_Rarity, Alpha, 0, 0},      {0, *m_Rarity, X, -320, 0},
           {0, *m_Weapon, Size, 0, 0},       {0, *m_Active, Size, 0, 0},       {0, *m_Passive, Size, 0, 0},
           {0, *m_Won, Alpha, 0, 0},         {0, *m_Tap, Alpha, 0, 0}});
    m_Reveal = Sequence(this);
    score({{0, *m_Band, X, 0, 14},
           {0, *m_Band, Height, 1, 80},
           {NEWS, *m_Banner, Size, 1, 26, Ease::OutBack},
           {NEWS + 26, *m_Banner, Size, 1.08f, 30, Ease::Linear},
           {82, *m_Band, X, side * 1.6f, 10, Ease::InQuad},
           {92, *m_Left, X, 0, 8, Ease::InQuad},
           {92, *m_Right, X, 0, 8, Ease::InQuad},
           {CLASH - 2, *m_Flash, Alpha, 1, 3},
           {CLASH + 4, *m_Flash, Alpha, 0, 22},
           {CLASH, *m_Light, Alpha, 1, 12},
           {CLASH, *m_Glow, Width, 1, 12},
           {HERO, *m_Stage, Size, size, 52, Ease::OutBack},
           {HERO, *m_Left, Height, 0.65f, 40},
           {HERO, *m_Right, Height, 0.65f, 40},
           {160, *m_Left, Alpha, 0, 20},
           {160, *m_Right, Alpha, 0, 20},
           {NAME, *m_Name, Alpha, 1, 10},
           {NAME, *m_Name, X, 0, 40, Ease::OutBack},
           {184, *m_Rarity, Alpha, 1, 10},
           {184, *m_Rarity, X, 0, 40, Ease::OutBack},
           {BOXES, *m_Weapon, Size, 1, 24, Ease::OutBack},
           {BOXES + BOX_EVERY, *m_Active, Size, 1, 24, Ease::OutBack},
           {BOXES + 2 * BOX_EVERY, *m_Passive, Size, 1, 24, Ease::OutBack},
           {BOXES + 3 * BOX_EVERY, *m_Won, Alpha, 1, 14},
           {TAP, *m_Tap, Alpha, 1, END - TAP}});
    for (int blink = 0; blink < 7; blink++)
      at(78 + 2 * blink, [this, blink] { m_Banner->setAlpha(blink % 2 ? 1 : 0); });
    for (int i = 0; i < int(m_Hexes.size()); i++) ring(*m_Hexes[size_t(i)], HERO + 12 * i);

    const auto rarity = size_t(m_Hero->rarity());
    sound(0, m_WhooshSound);
    sound(20, m_RiserPerRaritySound.at(rarity));
    sound(CLASH, m_TransitionSound);
    sound(HERO, m_ImpactPerRaritySound.at(rarity));
    sound(HERO, m_FanfarePerRaritySound.at(rarity));
    sound(NAME, m_NameWhooshSound);
    for (int box = 0; box < 3; box++) sound(BOXES + box * BOX_EVERY, m_AbilityStarSound);
    at(0, [this] { m_Sparks->play(); });
    at(CLASH, [this] { m_Burst->play(); });
    at(HERO + 30, [this] { m_Model->cheer(); });
    m_Reveal.unscaled();
  }
  void ring(Group& hex, int frame) {
    begin({{0, hex, Size, 0.4f, 0}, {0, hex, Alpha, 0, 0}});
    score(
        {{frame, hex, Alpha, 0.8f, 6}, {frame, hex, Size, 7.5f, 70, Ease::OutCubic}, {frame + 24, hex, Alpha, 0, 46}});
  }

  static void set(Group& what, Change change, float value) {
    Object& object = what.object();
    const Vector3 scale = object.localScale();
    const Vector2 position = object.rect()->anchoredPosition();
    switch (change) {
      case Alpha: return what.setAlpha(value);
      case Width: return object.setLocalScale({value, scale.y, 1});
      case Height: return object.setLocalScale({scale.x, value, 1});
      case Size: return object.setLocalScale({value, value, 1});
      case X: return object.rect()->setAnchoredPosition({value, position.y});
      case Y: return object.rect()->setAnchoredPosition({position.x, value});
    }
  }
  static float get(const Group& what, Change change) {
    const Vector3 scale = what.object().localScale();
    const Vector2 position = what.object().rect()->anchoredPosition();
    return change == Alpha    ? what.alpha()
           : change == Height ? scale.y
           : change == X      ? position.x
           : change == Y      ? position.y
                              : scale.x;
  }
  static void begin(std::initializer_list<Note> notes) {
    for (const Note& note : notes) set(note.what, note.change, note.to);
  }
  void score(std::initializer_list<Note> notes) {
    for (const auto& [frame, what, change, to, frames, ease] : notes)
      m_Reveal.insert(FRAME * float(frame),
                      tweenValue(
                          &what, [&what, change] { return get(what, change); },
                          [&what, change](float value) { set(what, change, value); }, to, FRAME * float(frames))
                          .ease(ease));
  }
  void at(int frame, std::function<void()> call) { m_Reveal.callAt(FRAME * float(frame), std::move(call)); }
  void sound(int frame, const SoundEntryBase* entry) {
    if (m_SoundsManager)
      at(frame, [this, entry] { m_SoundsManager->PlayMenuSound(entry, false, SoundLayers::GUI_DIALOG_LAYER); });
  }

  static constexpr float FRAME = 1 / 60.f;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Xp = 0;
  Tween m_Turning;
  Sequence m_Reveal;
  Ref<HeroImage> m_Model;
  Ref<Object> m_Rays;
  Ref<Group> m_Light, m_Glow, m_Band, m_Banner, m_Left, m_Right, m_Stage, m_Flash, m_Name, m_Rarity, m_Weapon, m_Active,
      m_Passive, m_Won, m_Tap;
  std::vector<Ref<Group>> m_Hexes;
  Ref<Image> m_Ground;
  std::vector<Ref<Image>> m_RarityColored;
  Ref<Particles> m_Sparks, m_Burst;
  Ref<SoundEntryBase> m_WhooshSound, m_NameWhooshSound, m_AbilityStarSound, m_TransitionSound;
  std::vector<Ref<SoundEntryBase>> m_RiserPerRaritySound, m_ImpactPerRaritySound, m_FanfarePerRaritySound;
};
COMPONENT(HeroActivationDialog)
OPERATION(HeroActivationDialog, goOn)
OPENED_BY(HeroActivationDialog, Events::ActivateHero)

}  // namespace QV::Gui
