/*
 * Lets a new player choose among shuffled heroes, with a card of text for each and the heroes
 * themselves on a stage. Initialize() deals the heroes out, and index i means the same place in
 * m_HeroSegments, m_Lights and on the stage. A segment's pick() raises its event, which leads to
 * the screen's pick(). That one clears the stage while it waits for the manager's answer, then
 * publishes StartHeroPicked or deals the heroes out again.
 */
#include "engine/effects/GroundSprite.h"
#include "framework/basics/ListEx.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/device/SoundEntry.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/HeroSigns.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

// A hero whom the player can choose.
class PickHeroSegmentGui : public GUIElement {
 public:
  // `delay` is in seconds. The second hero gets 0.9 + 0.15 = 1.05, so his card starts to fade in
  // at 1.05, his texts at 1.15, and his button appears at 1.45.
  void show(Meta::PlayerLegend& hero, float delay) {
    m_ForHero = &hero;
    m_Color->setColor(RaritiesGui::GetUiColor(int(hero.rarity())));
    reveal(*m_Name, hero.name(), 0.06f, delay + 0.1f);
    m_Kind->setText(translated("ID_Class_" + hero.getConfig().Class));
    reveal(*m_Note, translated("ID_HeroNote_" + hero.definitionName()), 0.004f, delay + 0.1f);
    m_Ability->Initialize("", abilityText(hero));
    m_Weapon->Initialize(hero.startWeapon());

    m_Card->setAlpha(0);
    // Inactive until its turn, so that nobody can press a button that isn't visible yet.
    m_Pick->setActive(false);
    m_Pick->setLocalScale({0, 0, 1});
    m_Coming = Sequence(this)
                   .insert(delay, fadeTo(*m_Card, 1, 0.5f))
                   .callAt(delay + 0.4f, [this] { m_Pick->setActive(true); })
                   .insert(delay + 0.4f, scaleTo(*m_Pick, 1, 0.4f).ease(Ease::OutBack, 2));
  }
  void leave() {
    // The player may pick before the last card has come. Its pending callback would then switch
    // the button on again.
    m_Coming.kill();
    m_Coming = Sequence(this)
                   .insert(0, scaleTo(*m_Pick, 0, 0.3f).ease(Ease::InBack))
                   .callAt(0.3f, [this] { m_Pick->setActive(false); })
                   .insert(0, fadeTo(*m_Card, 0, 0.5f));
  }
  // Needs a hero, so show() must have run before.
  void pick() { picked(*m_ForHero); }
  Meta::PlayerLegend* forHero() const { return m_ForHero; }

  Event<Meta::PlayerLegend&> picked;
  FIELDS(m_Card, m_Color, m_Name, m_Kind, m_Note, m_Ability, m_Weapon, m_Pick)

 private:
  Meta::PlayerLegend* m_ForHero = nullptr;
  Ref<Group> m_Card;
  Ref<Image> m_Color;
  Ref<Label> m_Name, m_Kind, m_Note;
  Ref<HeroAbilityGui> m_Ability;
  Ref<HeroWeaponGui> m_Weapon;
  Ref<Object> m_Pick;
  Sequence m_Coming;
};
COMPONENT(PickHeroSegmentGui)
OPERATION(PickHeroSegmentGui, pick)

class PickHeroScreen : public GUIScreen {
 public:
  NEEDS(m_LegendsManager)

  void FirstInitialize() override {
    // One tween for each segment, as shine() finds its tween by place.
    m_Lights.resize(m_HeroSegments.size());
    for (auto& segment : m_HeroSegments)
      segment->picked.add(this, [this](Meta::PlayerLegend& hero) { (void)pick(hero); });
  }
  // Heroes stand in another order each time, so that no place has an advantage.
  void Initialize() override {
    m_Page->setInteractable(true);
    m_Title->setText(translated("ID_PickYourHero"));
    constexpr float RUN = 0.9f, AFTER = 0.15f;  // seconds
    auto heroes = m_LegendsManager->GetFirstChooseLegends();
    ListEx::Shuffle(heroes);
    for (size_t i = 0; i < m_HeroSegments.size(); i++) {
      // With 3 segments and 2 heroes, the third segment is switched off. With 5 heroes, the first
      // 3 of the shuffled list are shown.
      m_HeroSegments[i]->object().setActive(i < heroes.size());
      if (i >= heroes.size()) continue;
      m_HeroSegments[i]->show(*heroes[i], RUN + AFTER * float(i));
      m_Heroes->cheer(int(i), false);
      m_Heroes->show(HeroLook::of(*heroes[i], heroes[i]->startWeapon()), int(i));
      // The same delay as the card's, so light and card come up together.
      delayedCall(this, RUN + AFTER * float(i), [this, i] { shine(i, 1, 0.6f); });
    }
    delayedCall(this, 0.5f, [this] { play(m_WelcomeSound); });
  }
  FIELDS(m_Page, m_Title, m_Heroes, m_HeroSegments, m_WelcomeSound, m_PickedSound)

 private:
  Task<> pick(Meta::PlayerLegend& hero) {
    constexpr double JOY = 2.75;  // seconds for which the chosen hero has the stage, at least
    // No second choice can be made while the first is under way. If it fails, Initialize() allows
    // input again.
    m_Page->setInteractable(false);
    delayedCall(this, 0.1f, [this] { play(m_PickedSound); });  // after the button's own
    m_Title->setText(hero.name());
    int place = 0;
    for (int i = 0; i < int(m_HeroSegments.size()); i++) {
      m_HeroSegments[size_t(i)]->leave();
      if (m_HeroSegments[size_t(i)]->forHero() == &hero) {
        // Places count from 1 here, so the leftmost index 0 is reported as 1.
        place = i + 1;
        m_Heroes->takeStage(i);
      } else {
        m_Heroes->sendAway(i);
        shine(size_t(i), 0, 0.15f);
      }
    }
    // Taken before the request, so both run at the same time. An answer after 1 s leaves a wait of
    // 1.75 s, and one after 4 s leaves none.
    double until = Time::unscaledNow() + JOY;
    bool isPicked = co_await m_LegendsManager->pickStartHero(hero, place);
    co_await unscaledSeconds(std::max(until - Time::unscaledNow(), 0.0));
    // Without a picked hero, the texts, cards and lights that were just sent away must all come
    // back.
    if (!isPicked) co_return Initialize();
    m_EventAggregator->Publish(Events::StartHeroPicked{&hero});
  }
  // Turns the light behind a hero up or down. On the stage, the hero's object has the name that his segment has here.
  void shine(size_t place, float alpha, float seconds) {
    const std::string& name = m_HeroSegments[place]->object().name();
    // The stage may have no world, or no such hero in it. Then there is no light to turn.
    Object* hero = m_Heroes->world() ? m_Heroes->world()->find(name) : nullptr;
    if (!hero) return;
    auto* light = hero->find("Glow")->get<engine::GroundSprite>();
    m_Lights[place].kill();  // the light may still be growing if the player picks quickly
    m_Lights[place] =
        tweenValue(
            light, [light] { return light->color().a; }, [light](float now) { light->setAlpha(now); }, alpha, seconds)
            .unscaled();
  }
  void play(const SoundEntryBase* sound) {
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, true, SoundLayers::GUI_INFO_LAYER);
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Group> m_Page;
  Ref<Label> m_Title;
  Ref<HeroImage> m_Heroes;
  std::vector<Ref<PickHeroSegmentGui>> m_HeroSegments;
  std::vector<Tween> m_Lights;  // behind each hero, growing or fading
  Ref<SoundEntryBase> m_WelcomeSound, m_PickedSound;
};
COMPONENT(PickHeroScreen)

}  // namespace QV::Gui
