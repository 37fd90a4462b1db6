/*
 * Answers how things in a match are named, coloured, heard and seen, and loads much of that ahead
 * of need. Construct and InitAsync take in the room's events, the weapon catalogue, NPC looks and
 * constants, on which later queries rely. When the map's scene is activated, warmUp prepares
 * sounds, pools, bodies and behaviours, then announces AllResourcesLoaded. Separately, viewUpdated
 * drives prepareLooks, which asks for skins as players become known. Queries about an unknown
 * player, look or weapon give a default or an empty name.
 */
#include "game/match/view/GameResourceManager.h"

#include <set>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Recipes.h"
#include "engine/figures/Figure.h"
#include "framework/basics/Unicode.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/events/EventAggregator.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/looks/SkinLoader.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/LoadingShare.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/SimObjectPooled.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/RuntimePlayer.h"
#include "tools/json/json.h"

namespace QV::Game {

COMPONENT(GameResourceManager)

void GameResourceManager::Construct(MatchRunner& runner, IMatchRoom* room) {
  // Without a skin loader there is nothing to prepare, so the views' updates aren't followed at
  // all.
  if (m_SkinLoader) runner.viewUpdated.add(this, [this](const Moment& moment) { prepareLooks(moment); });
  // Without a room, neither event counts as active, and isHidden then hides the tokens of both.
  m_ActiveHotw = room && room->activeHotw();
  m_ActiveSh = room && room->activeSh();
  m_HuntTheme = &DataPresets::ScavengeHuntTheme::of(room ? room->huntTheme() : "");
}

engine::Task<> GameResourceManager::InitAsync() {
  // The catalogue comes first, because the longest range below is taken from its weapons.
  m_Weapons.emplace(m_Tables->tables(), engine::Content::folder("Definitions"));
  for (const WeaponConcreteTier& gun : m_Weapons->allWeapons)
    m_LongestRange = std::max(m_LongestRange, real(gun.configRow.ShootRange));
  readNpcs();
  const auto& constants = m_Tables->tables().need<GameplayConstants>();
  // In the first lesson, NPCs have no badges with their levels, unless a constant says "always".
  const auto mode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  const bool isFirstLesson = mode && mode->simulationModeType == GameType::Tutorial;
  // "always" and "never" hold in every mode. Any other word shows the badges except in the first
  // lesson; without a known mode, it isn't taken for that lesson.
  const auto areShown = [&](const char* when) {
    const auto said = constants.value<std::string>(when);
    return said == "always" || (said != "never" && !isFirstLesson);
  };
  m_HasMercenaryBadges = areShown("MercLevelBadges");
  m_LowHealthThreshold = constants.value<float>("LowHealthThreshold");
  const auto ratios = constants.value<std::vector<float>>("CriticalDamageRatio");
  // With fewer than two ratios in the table, m_CritRatios keeps the values it had.
  if (ratios.size() >= 2) m_CritRatios = {ratios[0], ratios[1]};
  const auto& cars = m_Tables->tables().need<VehicleConstants>();
  // The table holds percentages, the fields hold fractions: 30 becomes 0.3.
  m_VehicleFireLimits = {cars.value<float>("vehicleSmallFireHpLimit") / 100,
                         cars.value<float>("vehicleBigFireHpLimit") / 100};
  m_HasZombieBadges = areShown("ZombieLevelBadges");
  // The warm-up isn't awaited, so InitAsync ends before it has run. Whoever needs its results has
  // to wait for AllResourcesLoaded.
  hear<Events::MapSceneActivated>([this](auto&) { (void)warmUp(); });
  co_return;
}

bool GameResourceManager::isHidden(const TakeableItemData& item) const {
  // An item that isn't a common one has no type here and is never hidden; of the common ones, only
  // the two event tokens can be.
  const CommonItemType* common = item.common();
  return common && ((*common == CommonItemType::HeroToken && !activeHotw()) ||
                    (*common == CommonItemType::ScavengeToken && !activeSh()));
}

// Makes sounds, bodies and bots' behaviours before the match begins, so that they don't delay its frames. wave() only
// starts to make a sound, on another thread.
engine::Task<> GameResourceManager::warmUp() {
  for (const char* file : {"sounds/Weapons", "sounds/Hits", "sounds/Field", "sounds/Heroes", "sounds/Match"})
    for (const std::string& name : engine::Recipes::names(".sounds", file))
      if (const auto* sound = Corvane::Core::SoundEntryBase::named(name); sound && sound->clip()) sound->clip()->wave();
  // Without a pool these steps are skipped, but the event below is still published, so those who
  // wait for it aren't held up.
  if (m_Pool) {
    co_await m_Pool->warmUp();
    co_await engine::nextFrame();
    co_await warmUpBodies();
    Assets graphs;  // not used here: load() remembers the parsed graphs, so the match needn't parse them again
    (void)Behaviour::load(graphs, engine::Content::folder("behaviours"));
    co_await engine::nextFrame();
  }
  m_EventAggregator->Publish(Events::AllResourcesLoaded{});
}

// Makes all bodies and weapons: one hero puts on each body, and takes every weapon into his hands.
engine::Task<> GameResourceManager::warmUpBodies() {
  auto* view = m_Pool->Rent<SimObjectPooled>("PlayerCharacter");
  engine::Ref<engine::Figure> body = view ? view->object().below<engine::Figure>() : nullptr;
  if (!body) co_return;
  LoadingShare share;
  for (int hero = 0; hero < memberCount<HeroName>(); hero++) {
    body->setMesh(nameOf(HeroName(hero)));
    // The figure wears one body at a time, so m_Bodies collects the meshes as it changes.
    m_Bodies.push_back(body->sharedMesh());
    co_await share.pause();
  }
  std::set<std::string> guns;  // several weapons share a look
  for (const WeaponConcreteTier& gun : m_Weapons->allWeapons)
    if (engine::Recipes::find(".meshes", gun.skinName)) guns.insert(gun.skinName);  // claws are part of a body
  for (const std::string& gun : guns) {
    // hold() gives null if the weapon can't be held; such a look is left out and the others go on.
    if (const engine::Model* held = body->hold("HandR", gun)) m_Bodies.push_back(held->sharedMesh());
    co_await share.pause();
  }
  body->hold("HandR", "");
  m_Pool->Return(view);
}

void GameResourceManager::readNpcs() {
  const auto file =
      nlohmann::json::parse(engine::Content::read(*engine::Content::find("Definitions/Npcs", ".json")).value());
  // Each variant becomes a look of its own, but the variants of one kind share its name: a kind
  // with three variants adds three entries with one text id. at() throws if a key is missing, so
  // each entry in the file must have the keys read here.
  for (const auto& kind : file.at("mercenaries"))
    for (const auto& variant : kind.at("variants"))
      m_Mercenaries.push_back(
          {.skinName = variant.at("skinName"), .name = "ID_NPC_MERCENARY_" + kind.at("configName").get<std::string>()});
  for (const auto& zombie : file.at("zombies"))
    m_Zombies.push_back({.skinName = zombie.at("skinname"),
                         .mainScale = zombie.at("mainScale"),
                         .name = "ID_NPC_ZOMBIE_" + zombie.at("name").get<std::string>()});
}

// Makes the looks of players and their enemies, one in each frame, while they still choose where to land. To make all
// of them at once when the heroes come down would cause a jerk. What players on other devices look like may become
// known only later.
void GameResourceManager::prepareLooks(const Moment& moment) {
  // Counts the players whose data have arrived. Only this number is compared with the last one, so
  // the costlier list below is built when it changes: going from 0 to 12 builds it, staying at 12
  // doesn't, and 15 builds it again with all 15.
  int known = 0;
  for (const PlayerHolder& holder : moment.now.players()) known += moment.now.GetPlayerOrBotData(holder) != nullptr;
  if (std::exchange(m_KnownPlayers, known) == known) return;
  SkinLoader::Names looks;
  for (const PlayerHolder& holder : moment.now.players())
    if (const RuntimePlayer* data = moment.now.GetPlayerOrBotData(holder))
      looks.insert(looks.end(), {GetPlayerSkinName(moment, holder.player), GetDropPodName(data)});
  // NPC looks go in after the players' own, and again with each new list.
  for (const auto* kinds : {&m_Mercenaries, &m_Zombies})
    for (const NpcLook& kind : *kinds) looks.push_back(kind.skinName);
  m_SkinLoader->LoadSkins(looks);
}

void GameResourceManager::PlaySound(engine::Vector3 position, std::string_view name, float loudness) const {
  // Comparing squares saves a root. A sound exactly at SOUND_LIMIT is already too far, and without
  // a sounds manager nothing is heard.
  if ((m_PlayerCamera->position() - position).squaredLength() >= SOUND_LIMIT * SOUND_LIMIT || !m_SoundsManager) return;
  m_SoundsManager->PlayEffect(position, Corvane::Core::SoundEntryBase::named(name), SoundLayers::INGAME_EFFECT_LAYER,
                              false, false, loudness);
}

void GameResourceManager::PlaySoundForWeapon(engine::Vector3 position, int weaponIndex, float loudness) const {
  auto play = [&](std::string_view name) { PlaySound(position, name, loudness); };
  // Drones and turrets have indices of their own, which are dealt with before the weapon catalogue
  // is asked.
  if (weaponIndex == WeaponDefinition::DRONE_ABILITY_INDEX) return play("Drone");
  if (weaponIndex == WeaponDefinition::ROCKETTURRET_ABILITY_INDEX) return play("Turret-rocket");
  if (weaponIndex == WeaponDefinition::TURRET_GADGET_INDEX) return play("Turret-common");
  // A sound named after the weapon's look wins; without one, the weapon's type names the sound, so
  // a new look needs no sound of its own. An index that the catalogue doesn't know stays silent.
  if (const WeaponConcreteTier* found = weapon(weaponIndex))
    play(Corvane::Core::SoundEntryBase::named(found->skinName) ? std::string_view(found->skinName)
                                                               : nameOf(found->type.weaponType));
}

std::string GameResourceManager::GetPlayerName(const Moment& moment, PlayerRef player) const {
  // These owners have fixed names, so they are answered before player data is looked up.
  if (player == owner::MERCENARIES) return Localize("ID_Mercenary");
  if (player == owner::ZOMBIES) return Localize("ID_Zombie");
  if (player == owner::OFF_AREA) return Localize("ID_SpecialKill_DamageArea");
  if (player == owner::WORLD) return Localize("ID_SpecialKill_BarrelExplosion");
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  if (!data || !data->playerName) return "???";
  // The boss's playerName is a text id and has to be translated; other names pass through
  // shownName.
  return player == owner::HERO_BOSS ? Localize(data->playerName->c_str()) : Corvane::Core::shownName(*data->playerName);
}

engine::Color GameResourceManager::GetTeamPlayerColor(bool isAlly, const Moment& moment, PlayerRef player,
                                                      bool useNonEnemy) const {
  const auto& colors = Graphic::ColorPreset::get();
  // The pale colour needs both the caller's wish and a mode in which other players can't be shot.
  // Otherwise whoever isn't an ally gets the enemy colour.
  if (!isAlly)
    return useNonEnemy && !moment.now.Config().canShootOtherPlayers ? engine::Color().withAlpha(0.7f) : colors.enemy;
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  // Party colours go by player id, so a mate without one, or anyone while there is no party, gets
  // the common friendly colour.
  if (!m_GameFlow || !m_GameFlow->isInParty() || !data || !data->playerId) return colors.playerFriendly;
  return colors.GetInPartyColor(m_GameFlow->GetInPartyIndex(*data->playerId));
}

engine::Color GameResourceManager::GetPlaceColor(const Moment& moment, size_t place) const {
  const auto& colors = Graphic::ColorPreset::get();
  const auto* places = moment.now.Global().modeSpecific.get<DominanceSpecificData>();
  // In a mode without dominance data, or for a place past the end of the list, the place counts as
  // held by nobody: with three entries, place 3 is already outside.
  const int holder = places && place < places->controllingTeams.size() ? places->controllingTeams[place] : NO_TEAM;
  if (holder == NO_TEAM) return colors.notTaking;
  return holder == m_PlayerCamera->GetShowedForTeam(moment) ? colors.friendly : colors.enemy;
}

std::string GameResourceManager::GetHeroName(const Moment& moment, PlayerRef player) const {
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  // The cast relies on PlayerAbility and HeroName having matching numbers. Without data, the
  // default ability decides the name.
  return std::string(nameOf(HeroName(data ? data->playerAbility : PlayerAbility{})));
}

// Another player may have looks that are newer than this program.
bool GameResourceManager::isLookThere(const std::string& mesh) const {
  // The skin loader answers if there is one; otherwise only the meshes among the recipes count.
  return m_SkinLoader ? m_SkinLoader->hasLook(mesh) : engine::Recipes::find(".meshes", mesh) != nullptr;
}

std::string GameResourceManager::GetPlayerSkinName(const Moment& moment, PlayerRef player) const {
  const RuntimePlayer* data = moment.now.GetPlayerOrBotDataWithCheck(player);
  return data ? GetSkinName({.ability = data->playerAbility, .skinVariant = data->skinVariant})
              : GetHeroName(moment, player);
}

std::string GameResourceManager::GetSkinName(const Meta::LegendLink& link) const {
  const std::string hero(nameOf(HeroName(link.ability)));
  // Variant 0 is the hero's plain body. Variant 2 adds ".2" to the hero's name, and if that look
  // isn't there, the plain body is used instead.
  if (link.skinVariant == 0) return hero;
  const std::string skin = hero + "." + std::to_string(link.skinVariant);
  return isLookThere(skin) ? skin : hero;
}

std::string GameResourceManager::GetWeaponModelName(int weaponIndex) const {
  static constexpr int HAMMER = 65535;
  // This index is answered before the catalogue is asked. Another index that isn't in the
  // catalogue gives an empty name.
  if (weaponIndex == HAMMER) return "Hammer";
  const WeaponConcreteTier* found = weapon(weaponIndex);
  return found ? found->skinName : "";
}

template <class Table> static std::string idOf(const Table& table, int code) {
  for (const auto& row : table.rows)
    if (row.Code == code) return row.Id;
  // An unknown code, perhaps from a newer program, falls back to the first row; only an empty
  // table gives an empty id.
  return table.rows.empty() ? "" : std::string(table.rows.front().Id);
}

std::string GameResourceManager::GetDropPodName(const RuntimePlayer* player) const {
  const auto& pods = m_Tables->tables().need<DropPads>();
  const std::string pod = idOf(pods, player ? player->dropPad : 0);
  // A pod can be in the table without its look being there, so the pod with code 0 takes its
  // place. That is also the code for a null player.
  return isLookThere(pod) ? pod : idOf(pods, 0);
}

std::string GameResourceManager::GetTrailName(const RuntimePlayer* player) const {
  // The prefix is added after the lookup, so an unknown trail code gives the name of the table's
  // first trail.
  return "Trail_" + idOf(m_Tables->tables().need<Trails>(), player ? player->trail : 0);
}

}  // namespace QV::Game
