/*
 * Claims a hero and then plays a timed show of light, words, sounds and particles that ends with
 * his name, weapon and abilities. The claim comes before the dialog opens, so the show only tells
 * of something already done, and closing the dialog undoes nothing. Texts and colours are filled
 * in from the hero, while the timeline is built anew whenever the dialog is enabled. That timeline
 * also guards the exit: as long as it plays, neither a tap nor the back button closes the dialog.
 * Disabling stops what enabling began.
 */
#include "engine/effects/Particles.h"
#include "framework/device/SoundsManager.h"
#include "game/gui/heroes/HeroParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/Score.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

// Activates a hero, then celebrates him. If he can't be activated, the dialog doesn't open.
class HeroActivationDialog : public GUIDialog {
 public:
  NEEDS(m_LegendsManager)
  void ShowFor(const Events::ActivateHero& wanted) {
    // The result is the experience won, and an empty one means that nothing was claimed. A win of
    // 0 would still open the dialog, as the test is for a value and not for its size.
    const std::optional<int> xp = wanted.hero->ClaimOrLevelUp();
    if (!xp) return;
    m_Hero = wanted.hero;
    m_Xp = *xp;
    ShowDialog();
  }

  void Initialize() override {
    // Without a hero from ShowFor, the selected one is shown, so that the lines below have a hero
    // to read.
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    const Color color = RaritiesGui::GetUiColor(int(m_Hero->rarity()));
    m_Model->show(HeroLook::of(*m_Hero));
    for (auto& image : m_RarityColored) image->setColor(color);
    m_Ground->setColor(mix(color, Color{0.1f, 0.02f, 0.3f}, 0.3f));
    m_Sparks->setColor(color);
    m_Burst->setColor(color);
    m_Glow->get<Image>()->setShadowColor(color.withAlpha(0.7f));
    m_Name->get<Label>()->setText(m_Hero->name());
    m_Rarity->object().below<Label>()->setText(m_Hero->rarityName() + " · " + m_Hero->heroClassName());
    m_Won->get<Label>()->setText(translated("ID_XPlayerPoints", NumberFormatting::Format(m_Xp)));
    m_Weapon->get<HeroWeaponGui>()->Initialize(m_Hero->usedWeapon());
    m_Active->get<HeroAbilityGui>()->Initialize(translated("ID_ActiveAbility"), abilityText(*m_Hero));
    m_Passive->get<HeroAbilityGui>()->Initialize(translated("ID_PassiveAbility"), passiveText(*m_Hero));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    if (m_SoundsManager) m_SoundsManager->MuteMusic(true);
    // The rays turn without end, so onDisabled has to kill this tween.
    m_Turning = turnBy(*m_Rays, {0, 0, 360}, 50).ease(Ease::Linear).loops(-1).unscaled();
    play();
  }
  void onDisabled() override {
    if (m_SoundsManager) m_SoundsManager->MuteMusic(false);
    m_Turning.kill();
    // The timeline is killed before the effects are cleared, so that none of its pending steps can
    // start them again.
    m_Reveal.kill();
    for (auto& effect : {m_Sparks, m_Burst}) {
      effect->stop();
      effect->clear();
    }
    GUIDialog::onDisabled();
  }
  void goOn() {
    // The hint to tap is fully visible at frame 296, about 4.9 seconds after the start, and until
    // the timeline is over this does nothing.
    if (!m_Reveal.isPlaying()) HideDialog();
  }
  void OnBack() override { goOn(); }
  FIELDS(m_Rays, m_Ground, m_Light, m_Glow, m_Band, m_Banner, m_Left, m_Right, m_Hexes, m_Stage, m_Model, m_Flash,
         m_Sparks, m_Burst, m_Name, m_Rarity, m_Weapon, m_Active, m_Passive, m_Won, m_Tap, m_RarityColored,
         m_WhooshSound, m_NameWhooshSound, m_AbilityStarSound, m_TransitionSound, m_RiserPerRaritySound,
         m_ImpactPerRaritySound, m_FanfarePerRaritySound)

 private:
  // A band of light moves across the screen with the words that a new hero is activated. Then two more bands clash, and
  // out of their flash comes the hero, then his name and what he can do. Times are sixtieths of a second.
  void play() {
    // CLASH is the moment at which the two side bands meet, and HERO follows 4 frames later. The
    // three boxes start BOX_EVERY apart, at frames 200, 218 and 236, and the experience won
    // follows at 254.
    constexpr int NEWS = 22, CLASH = 100, HERO = 104, NAME = 164, BOXES = 200, BOX_EVERY = 18, TAP = 280, END = 296;
    constexpr float SLANTED_ENDS = 420;  // the band is longer than the screen, which hides its slanted ends
    const float side = object().rect()->size().x;
    m_Band->object().rect()->setSize({side + SLANTED_ENDS, m_Band->object().rect()->size().y});
    // On a short screen the hero is smaller, so that his hat isn't cut off.
    const float size = std::min(1.16f, object().rect()->size().y / 2060);
    using enum Score::Change;
    // Puts each part that the timeline moves at its start value. Without this, a second opening
    // would begin with the parts where the first one left them. A part newly added to the timeline
    // needs a row here too.
    Score::begin({{0, *m_Light, Alpha, 0, 0},       {0, *m_Band, X, -side * 1.6f, 0}, {0, *m_Band, Height, 0.8f, 0},
                  {0, *m_Banner, Size, 0, 0},       {0, *m_Banner, Alpha, 1, 0},      {0, *m_Left, X, -side * 1.3f, 0},
                  {0, *m_Right, X, side * 1.3f, 0}, {0, *m_Left, Height, 1, 0},       {0, *m_Right, Height, 1, 0},
                  {0, *m_Left, Alpha, 1, 0},        {0, *m_Right, Alpha, 1, 0},       {0, *m_Glow, Width, 0, 0},
                  {0, *m_Stage, Size, 0, 0},        {0, *m_Flash, Alpha, 0, 0},       {0, *m_Name, Alpha, 0, 0},
                  {0, *m_Name, X, 320, 0},          {0, *m_Rarity, Alpha, 0, 0},      {0, *m_Rarity, X, -320, 0},
                  {0, *m_Weapon, Size, 0, 0},       {0, *m_Active, Size, 0, 0},       {0, *m_Passive, Size, 0, 0},
                  {0, *m_Won, Alpha, 0, 0},         {0, *m_Tap, Alpha, 0, 0}});
    // The 60 is the number of frames in a second, by which the frame numbers below are read.
    m_Reveal.start(*this, 60);
    // A row holds the start frame, the part, what changes, the end value, the length in frames and
    // the easing. Rows fit together by their sums: the band leaves from 82 to 92, the side bands
    // start at 92 and take 8 frames, and so they meet at CLASH. The flash starts 2 frames earlier
    // and is brightest at 101. The stage grows to a size that depends on the height: 1854 gives
    // 0.9, and from about 2390 on it stays at 1.16.
    m_Reveal.add({{0, *m_Band, X, 0, 14},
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
    // The banner flickers at frames 78, 80 and so on to 90. Even blinks hide it and odd ones show
    // it, so the number of blinks must stay odd for the banner to end hidden.
    for (int blink = 0; blink < 7; blink++)
      m_Reveal.at(float(78 + 2 * blink), [this, blink] { m_Banner->setAlpha(blink % 2 ? 1 : 0); });
    // The rings start 12 frames apart, at 120, 132, 144 and so on, one for each hexagon in the
    // list.
    for (int i = 0; i < int(m_Hexes.size()); i++) ring(*m_Hexes[size_t(i)], float(HERO + 16 + 12 * i));

    // The rarity is an index into the three lists of sounds. Because of at(), a list that is too
    // short for the rarity throws, even if there is no sound manager to play anything.
    const auto rarity = size_t(m_Hero->rarity());
    sound(0, m_WhooshSound);
    sound(20, m_RiserPerRaritySound.at(rarity));
    sound(CLASH, m_TransitionSound);
    sound(HERO, m_ImpactPerRaritySound.at(rarity));
    sound(HERO, m_FanfarePerRaritySound.at(rarity));
    sound(NAME, m_NameWhooshSound);
    // These use the same sums as the rows of the boxes, so that a sound falls on the start of each
    // box.
    for (int box = 0; box < 3; box++) sound(BOXES + box * BOX_EVERY, m_AbilityStarSound);
    m_Reveal.at(0, [this] { m_Sparks->play(); });
    // The rarity is captured by value, as this runs long after play has returned. It scales the
    // extra particles: rarity 0 adds none, rarity 2 adds 140.
    m_Reveal.at(CLASH, [this, rarity] {
      constexpr int MORE = 70;
      m_Burst->play();
      m_Burst->emit(MORE * int(rarity));
    });
    m_Reveal.at(HERO + 30, [this] { m_Model->cheer(); });
  }
  void ring(Group& hex, float frame) {
    using enum Score::Change;
    // The hexagon starts small and invisible. It is at its brightest after 6 frames, begins to
    // fade after 24, and is gone at frame 70 of its own time, just as it stops growing.
    Score::begin({{0, hex, Size, 0.4f}, {0, hex, Alpha, 0}});
    m_Reveal.add(
        {{frame, hex, Alpha, 0.8f, 6}, {frame, hex, Size, 7.5f, 70, Ease::OutCubic}, {frame + 24, hex, Alpha, 0, 46}});
  }

  void sound(int frame, const SoundEntryBase* entry) {
    // Without a sound manager no step is added, so the show runs silently with the same timing.
    if (m_SoundsManager)
      m_Reveal.at(float(frame),
                  [this, entry] { m_SoundsManager->PlayMenuSound(entry, false, SoundLayers::GUI_DIALOG_LAYER); });
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Xp = 0;
  Tween m_Turning;
  // Its playing state is what goOn asks before it lets the dialog close.
  Score m_Reveal;
  Ref<HeroImage> m_Model;
  Ref<Object> m_Rays;
  Ref<Group> m_Light, m_Glow, m_Band, m_Banner, m_Left, m_Right, m_Stage, m_Flash, m_Name, m_Rarity, m_Weapon, m_Active,
      m_Passive, m_Won, m_Tap;
  // Their number decides how many rings play starts.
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
