// Shows what a hero's ability, a gadget or an effect looks like in a match, from its start to its end
// CMake links: game/gui/hud game/match/view game/match/headless engine simulation lockstep
#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/ScriptedRun.h"
#include "engine/interface/Canvas.h"
#include "engine/window/Program.h"
#include "framework/content/tables/HeroTables.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/PooledParticle.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/InterestItem.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

using namespace QV;

namespace {
void add(std::vector<std::string>& names, std::string name) {
  // Some names stand for both a gadget and a thing on the map: they are listed once.
  if (!std::ranges::count(names, name)) names.push_back(std::move(name));
}
template <class Kind> void addNames(std::vector<std::string>& names) {
  for (int i = 0; i < memberCount<Kind>(); i++) add(names, std::string(nameOf(Kind(i))));
}

std::vector<std::string> deeds() {
  std::vector<std::string> names;
  addNames<HeroName>(names);
  addNames<GadgetType>(names);
  addNames<PooledItem>(names);
  for (const char* folder : {"effects", "match/effects"})
    for (const std::filesystem::path effect : engine::Content::all(folder, ".template")) add(names, effect.stem());
  return names;
}

bool isNearEnemy(Frame& f, EntityRef hero) {
  const Vec2 place = f.need<Transform2D>(hero).Position;
  for (auto [other, character, transform, live] : f.each<PlayerCharacter, Transform2D, LiveData>())
    if (other != hero && live.hp > 0 && (transform.Position - place).length() < 9) return true;
  return false;
}

// A crate exists long before it falls from the sky, and isn't seen until then.
bool isSeen(const Frame& f, EntityRef thing) {
  const BonusCrate* crate = f.get<BonusCrate>(thing);
  return !crate || crate->toFallTimer < -f.Config().cratePrepareTimer;
}

// Puts the first hero beside a thing of this kind.
bool visit(HeadlessMatch& match, PooledItem kind) {
  Frame& f = match.frame();
  const EntityRef hero = f.Global().playerHolders[PlayerRef(0)].character;
  auto* transform = f.get<Transform2D>(hero);
  auto* live = f.get<LiveData>(hero);
  if (!transform || !live) return false;
  live->hp = live->maxHP;  // the hero must stay alive, as some things appear late
  bool isThere = false;
  for (auto [entity, view, place] : f.each<PooledAsset, Transform2D>()) {
    if (view.poolIndex != kind || entity == hero || !isSeen(f, entity)) continue;
    transform->Position = place.Position + Vec2{2, -3};
    isThere = true;
    break;
  }
  f.commit();
  return isThere;
}

// Lets the first hero do the deed, once somebody is near; returns the seconds that it takes.
float act(HeadlessMatch& match, const std::string& deed, engine::ScriptedRun& run) {
  EntityRef hero;
  for (int tries = 0; tries < 300; tries++, run.wait(0.1)) {
    hero = match.frame().Global().playerHolders[PlayerRef(0)].character;
    const auto* live = match.frame().get<LiveData>(hero);
    if (live && live->hp > 0 && isNearEnemy(match.frame(), hero)) break;
  }
  Frame& f = match.frame();
  auto* ability = f.get<PlayerAbilityManager>(hero);
  if (!ability) return 1;
  if (const auto gadget = named<GadgetType>(deed)) {
    ability->AddGadget(f, hero, *gadget, 3);
    ability->DoAbility(f, hero, std::max(ability->GadgetIndex(*gadget), 0));
    f.commit();
    return 3;
  }
  ability->playerAbilityTimer = 0;
  ability->DoAbility(f, hero, PlayerAbilityManager::HERO_ABILITY);
  f.commit();
  return std::clamp(float(f.need<PlayerAbilityManager>(hero).playerAbilityRemainingDuration.raw) / 65536, 1.2f, 6.f);
}

// Things that aren't in every match: they come with an effect, or with what a hero does.
constexpr std::pair<PooledItem, BattleEffect> WITH_EFFECT[] = {
    {PooledItem::VehicleFirst, BattleEffect::Car},
    {PooledItem::HeroBoss, BattleEffect::HeroBosses},
    {PooledItem::CoinGift, BattleEffect::CoinGift},
    {PooledItem::CoinSpider, BattleEffect::CoinSpider},
    {PooledItem::IngameMortarGrenade, BattleEffect::Mortars}};
constexpr std::pair<PooledItem, HeroName> OF_HERO[] = {{PooledItem::TauntStationPole, HeroName::Maverick},
                                                       {PooledItem::WraithDrone, HeroName::Zoe},
                                                       {PooledItem::BreachMissile, HeroName::Breach},
                                                       {PooledItem::AbilityShield, HeroName::Murphy},
                                                       {PooledItem::ChainBullet, HeroName::Riko}};

// Seconds before each picture.
using Waits = std::vector<float>;

Waits play(const std::string& effect) {
  engine::Scene& scene = *engine::Engine::current().scenes.find("GameScene1");
  auto* played = scene.all<Game::GamePool>().front()->Rent<Game::PooledParticle>(effect);
  if (!played) return {};
  const auto& camera = *scene.all<Game::PlayerCamera>().front();
  played->PlayOnPosition(camera.position() + engine::Vector3{0, 0.1f, 3});
  return {0.03f, 0.07f, 0.1f, 0.15f, 0.25f, 0.4f};
}
}  // namespace

int main(int argc, char** argv) {
  std::string deed = "Leon", picture = fromCaller("deed.png");  // several pictures: deed-1.png and so on
  int seed = 3, film = 3;
  BattleEffect effect{};
  const engine::ProgramOptions options(argc, argv,
                                       {{"[DEED]", deed, deeds, "whose ability, which gadget, thing or effect"},
                                        {"--picture FILE", picture, Path::New, "several: FILE-1 and so on"},
                                        {"--film N", film, 1, 1000, "in so many moments"},
                                        {"--effect NAME", effect, "what changes the match"},
                                        {"--seed N", seed, 0, INT32_MAX, "of the match"}});
  for (const auto& [thing, its] : WITH_EFFECT)
    if (nameOf(thing) == deed && effect == BattleEffect::None) effect = its;
  for (const auto& [thing, hero] : OF_HERO)
    if (nameOf(thing) == deed) deed = nameOf(hero);
  std::optional<Gui::LooseMatch> match;
  return engine::runProgram(options, {.title = "Deeds", .isHidden = true}, [&](engine::Engine& engine) {
    MatchChoice choice{.mode = "Deathmatch", .seed = seed, .players = 12, .difficulty = 5};
    const auto hero = named<HeroName>(deed);
    choice.effects.front() = effect;
    for (int i = 0; i < 12; i++) choice.heroes.push_back(PlayerAbility(i));
    if (hero) choice.heroes.front() = PlayerAbility(*hero);
    match.emplace(choice, Gui::LooseMatch::Player{.isPerson = false, .from = 8});
    engine::ScriptedRun run(engine);
    run.until("Match");
    run.wait(1);
    const std::string name = std::filesystem::path(picture).replace_extension();
    Waits waits(size_t(film), 0.5f);
    const bool isByHero = hero || named<GadgetType>(deed);  // true if a hero acts: the deed is an ability or a gadget
    const auto kind = named<PooledItem>(deed);
    if (isByHero) {
      const float seconds = act(match->match(), deed, run);
      waits.assign(waits.size(), (seconds - 0.25f) / float(std::max(film - 1, 1)));
      waits.front() = 0.2f;
    } else if (kind) {
      for (int tries = 0; tries < 1000 && !visit(match->match(), *kind); tries++) run.wait(0.25);
    } else {
      waits = play(deed);
    }
    for (size_t i = 0; i < waits.size(); i++) {
      if (!isByHero && kind) visit(match->match(), *kind);
      run.wait(waits[i]);
      run.picture(name + "-" + std::to_string(i + 1) + ".png");
    }
    engine.quit();
  });
}
