/*
 * Describes the player and the bots in the forms that the lobby and the match need: properties for
 * the room and the party, seats to show, and BotForGame records. Bots are drawn with m_Random, and
 * their looks follow the room's difficulty from m_Terms, with plainer choices for first battles.
 * playersOfMatch brings it together: it takes the bots of the running battle observer, or prepares
 * a battle on this device if there is none.
 */
#include "game/match/networking/MatchPlayers.h"

#include "engine/core/Content.h"
#include "framework/content/tables/BotTables.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RoomProperties.h"
#include "lockstep/streams/Crc64.h"

namespace QV::Networking {

// ---- The player himself

Properties MatchPlayers::playerProperties(const GameModeSetting& mode) const {
  // A hero must be selected, as the pointer is used unchecked. The mode affects only the
  // matchmaking difficulty; the rest describes the hero, his gear and the player's looks.
  const Meta::PlayerLegend& hero = *m_Services.heroes->selected;
  const AttachmentSlotsData& gear = m_Services.gameFlow->attachmentSlotsData();
  return {{PlayerKey::SCENE_PREPARED, false},
          {PlayerKey::ABILITY, uint8_t(hero.ability())},
          {PlayerKey::SKIN, hero.selectedVariantIndex()},
          {PlayerKey::HERO_LEVEL, int32_t(hero.levelClampedGui())},
          {PlayerKey::HERO_MATCHMAKING, int32_t(hero.levelForMatchmaking())},
          {PlayerKey::PLAYED_BATTLES, int32_t(m_Terms.playedBattles())},
          {PlayerKey::MM_DIFFICULTY, int32_t(m_Terms.mmDifficulty(mode))},
          {PlayerKey::ICO, int32_t(m_Services.inventory->GetSelectedIco())},
          {PlayerKey::TITLE, int32_t(m_Services.inventory->GetSelectedTitle())},
          {PlayerKey::DROP_POD, int32_t(m_Services.looks->GetDropPadCode(hero.dropPadId()))},
          {PlayerKey::GEAR_LEVEL, int32_t(gear.level)},
          {PlayerKey::GEAR_QUALITY, int32_t(gear.quality)},
          {PlayerKey::GEAR_DIFFERENCE, int32_t(gear.diff)}};
}

// Some values have the same PlayerKey as in playerProperties, while ready state, level and skin
// have keys of the party. A change to a shared key therefore concerns both. The hero is given by
// name here, not by ability.
Properties MatchPlayers::partyProperties(const GameModeSetting& mode) const {
  const Meta::PlayerLegend& hero = *m_Services.heroes->selected;
  return {{PartyKey::READY, false},
          {PartyKey::HERO, hero.definitionName()},
          {PartyKey::HERO_LEVEL, int32_t(hero.levelClampedGui())},
          {PlayerKey::HERO_MATCHMAKING, int32_t(hero.levelForMatchmaking())},
          {PartyKey::SKIN, hero.selectedVariantIndex()},
          {PartyKey::LEVEL, int32_t(m_Services.playerManager->data.playerLevel())},
          {PlayerKey::MM_DIFFICULTY, int32_t(m_Terms.mmDifficulty(mode))},
          {PartyKey::PINGS, m_Connection.pingCache.ToJson()},
          {PlayerKey::PLAYED_BATTLES, int32_t(m_Terms.playedBattles())},
          {PlayerKey::ICO, int32_t(m_Services.inventory->GetSelectedIco())},
          {PlayerKey::TITLE, int32_t(m_Services.inventory->GetSelectedTitle())},
          {PartyKey::FLAG, int32_t(m_Services.inventory->GetSelectedFlag())}};
}

// The seat for showing the player before a room has given him one, hence team 0 and place 0.
// Fields that aren't named, such as heroMMLevel and isPrepared, keep their defaults.
LobbyPlayerData MatchPlayers::ownSeat() const {
  const Meta::PlayerLegend& hero = *m_Services.heroes->selected;
  return {.playerId = m_Services.playerManager->data.playerId(),
          .playerName = m_Services.playerManager->data.playerName(),
          .playerSkinIco = hero.skinName(),
          .heroLevel = hero.levelClampedGui(),
          .ico = m_Services.inventory->GetSelectedIco(),
          .title = m_Services.inventory->GetSelectedTitle(),
          .isMe = true,
          .teamId = 0,
          .inTeamIndex = 0};
}

// A bot with the player's own hero, skin, level and icons, for the given seat. The values are
// listed by position, so their order must follow that of BotForGame.
BotForGame MatchPlayers::replacementOfPlayer(std::string playerId, uint8_t team, uint8_t inTeamIndex) const {
  const Meta::PlayerLegend& hero = *m_Services.heroes->selected;
  return {std::move(playerId),
          "You",
          hero.ability(),
          hero.selectedVariantIndex(),
          hero.levelClampedGui(),
          m_Services.inventory->GetSelectedIco(),
          m_Services.inventory->GetSelectedTitle(),
          m_Services.looks->GetDropPadCode(hero.dropPadId()),
          team,
          inTeamIndex};
}

// ---- Bots

MatchBots& MatchPlayers::bots() {
  // Built at the first use and kept, so that later calls draw from the same object.
  if (!m_Bots)
    m_Bots.emplace(m_Services.tables->tables(), m_Services.heroes->roster(), m_Services.heroes->record(),
                   engine::Content::folder("Definitions"));
  return *m_Bots;
}

// Draws until a name is neither used by an earlier bot nor by a connected player, but at most 20
// times: once before the loop and up to 19 times in it. The last name is taken even if it is a
// duplicate, so the search ends with few names too.
std::string MatchPlayers::newBotName() {
  constexpr int MOST_TRIES = 20;
  const auto isTaken = [this](const std::string& name) {
    return m_BotNames.contains(name) ||
           std::ranges::count(m_Connection.GetConnectedPlayerList(), name, &LobbyPlayerData::playerName) > 0;
  };
  std::string name = bots().GetBotName(m_Random);
  for (int tries = 1; tries < MOST_TRIES && isTaken(name); tries++) name = bots().GetBotName(m_Random);
  m_BotNames.insert(name);
  return name;
}

// The id is the seed, so the same id gives the same name wherever the name tables are the same,
// without sending it. m_Random isn't touched.
std::string MatchPlayers::nameOfBot(const std::string& botId) {
  RandomSession random(int32_t(crc64(0, botId.data(), botId.size())));
  return bots().GetBotName(random);
}

// The hero comes first because skin and icon depend on him. Hero, name and skin are drawn from
// m_Random in this order; another order would give other bots for the same seed.
BotForGame MatchPlayers::CreateRandomBot(std::string playerId, int heroLevel, uint8_t team, uint8_t inTeamIndex) {
  const int difficulty = m_Terms.roomMatchmakingDifficulty();
  const HeroKind& hero = m_Services.heroes->roster().kind(
      m_Services.heroes->roster().GetRandomLegend(m_Terms.passBotPickHeroLimit(), m_Random));
  BotForGame bot;
  bot.playerId = std::move(playerId);
  bot.botName = newBotName();
  bot.ability = hero.ability;
  bot.skinVariant = skinForBot(hero, m_Connection.isFtue());
  bot.heroLevel = heroLevel;
  bot.ico = m_Services.inventory->GetRandomIco(hero.definitionName, difficulty, m_Connection.isFtue());
  bot.title = m_Services.inventory->GetRandomTitle(difficulty, m_Connection.isFtue());
  bot.dropPod = m_Services.looks->GetRandomDropPodForBot(difficulty, m_Connection.isFtue());
  bot.botTeam = team;
  bot.botInTeamIndex = inTeamIndex;
  return bot;
}

// First a group of skins is drawn, by the room's difficulty, then a skin of that group. The hero's first skin belongs
// to the first group.
uint8_t MatchPlayers::skinForBot(const HeroKind& hero, bool isFtue) {
  constexpr int CHANCE_OF_FIRST = 3;
  const uint8_t first = hero.config.Unlocked > 1 ? uint8_t(hero.config.StartSkin) : uint8_t(0);
  const auto* row =
      m_Services.tables->tables().need<BotCustomizations>().GetCustomizationRow(m_Terms.roomMatchmakingDifficulty());
  // In first battles, or without a row for this difficulty, the bot gets the hero's first skin and
  // nothing is drawn from m_Random.
  if (isFtue || !row) return first;
  const int group = row->GetRandomSkinGroup(m_Random);
  const std::vector<Meta::HeroSkin> skins = m_Services.heroes->GetPlayerLegend(hero.ability).allSkins();
  // One weight for each skin, in the same order, as the drawn index is used on `skins` below.
  // Skins of other groups weigh 0.
  std::vector<int32_t> chances;
  for (const Meta::HeroSkin& skin : skins) {
    // Example: group 0 is drawn, one of its skins has a chance of 5, and the first skin has
    // another botGroup. The weights are 5 and 3, so the first skin comes in 3 of 8 draws. If its
    // own botGroup is 0, its own chance counts instead.
    const bool isFirst = group == 0 && skin.skinVariant == first;
    chances.push_back(skin.botGroup == group ? skin.chance : isFirst ? CHANCE_OF_FIRST : 0);
  }
  return skins[drawWeighted(chances, m_Random)].skinVariant;
}

// The room's master has chosen the bot's hero and skin. What this device doesn't know is replaced.
void MatchPlayers::checkLook(BotForGame& bot) {
  const Meta::PlayerLegend& hero =
      m_Services.heroes->GetPlayerLegend(m_Services.heroes->roster().kind(bot.ability).ability);
  // The skins are those of the hero found above, so the ability and the variants that are passed
  // on belong together.
  std::vector<uint8_t> variants;
  for (const Meta::HeroSkin& skin : hero.allSkins()) variants.push_back(skin.skinVariant);
  bot.ValidAbility(hero.ability(), variants, m_Random);
}

std::string MatchPlayers::faceOf(PlayerAbility hero, uint8_t skin) const {
  return m_Services.heroes->GetLegend({hero, skin}).skinName();
}

// Bots have no scene to load, so they count as prepared from the start. Their one level serves for
// both level fields. isMyTeam stays false; ParseFromBot sets it.
LobbyPlayerData MatchPlayers::seatOf(const BotForGame& bot) const {
  return {.playerId = bot.playerId,
          .playerName = bot.botName,
          .playerSkinIco = faceOf(bot.ability, bot.skinVariant),
          .heroLevel = bot.heroLevel,
          .heroMMLevel = bot.heroLevel,
          .ico = bot.ico,
          .title = bot.title,
          .matchMakingDifficulty = m_Terms.roomMatchmakingDifficulty(),
          .isPrepared = true,
          .teamId = bot.botTeam,
          .inTeamIndex = bot.botInTeamIndex};
}

LobbyPlayerData MatchPlayers::ParseFromBot(const BotForGame& bot) const {
  LobbyPlayerData seat = seatOf(bot);
  // The seat gets a generated id instead of the bot's own playerId.
  seat.playerId = GenerateBotId(bot, true);
  seat.isMyTeam = true;
  return seat;
}

// ---- All of them

std::vector<BotForGame> MatchPlayers::playersOfMatch() {
  const GameModeSetting& mode = *m_Services.gameFlow->StartedGameMode();
  std::vector<BotForGame> players;
  if (const IRealtimeObserver* battle = m_Connection.battleObserver()) {
    // The seats of replaced players come first, from the highest down, then the ordinary bots.
    // With 10 seats and 4 bots, the order is 9 to 4, then 0 to 3, so each seat appears once.
    for (int seat = mode.GetPlayersCount() - 1; seat >= battle->GetBotCount(); seat--)
      players.push_back(battle->GetBot(seat));
    for (int i = 0; i < battle->GetBotCount(); i++) players.push_back(battle->GetBot(i));
    // The records come from the battle and may name a hero or skin that isn't known here, so they
    // are checked before use.
    for (BotForGame& player : players) checkLook(player);
    // Where everybody plays for himself, nobody has a team.
    if (!mode.isPartyMode())
      for (BotForGame& player : players) player.botTeam = 255;
    return players;
  }
  // No observer: the battle runs without a room, and the bots are made here. In a first battle,
  // isFirst also selects the plainer looks below.
  const bool isFirst = m_Services.playerManager->data.battleAnalytics().firstBattleMissing();
  const PlayerCard own{.ico = m_Services.inventory->GetSelectedIco(),
                       .title = m_Services.inventory->GetSelectedTitle()};
  players = bots().Prepare(mode, own, isFirst, m_Terms.passBotPickHeroLimit(), m_Random);
  // Tutorials and Survival keep the looks that Prepare gave them.
  if (mode.isTutorial() || mode.simulationModeType == GameType::Survival) return players;
  // Entry 0 stays as Prepare made it; the others get skin, icon, title and drop pod by the room's
  // difficulty, by the same functions as in CreateRandomBot. Their heroes and names aren't
  // changed.
  for (size_t i = 1; i < players.size(); i++) {
    const HeroKind& hero = m_Services.heroes->roster().kind(players[i].ability);
    players[i].skinVariant = skinForBot(hero, isFirst);
    players[i].ico =
        m_Services.inventory->GetRandomIco(hero.definitionName, m_Terms.roomMatchmakingDifficulty(), isFirst);
    players[i].title = m_Services.inventory->GetRandomTitle(m_Terms.roomMatchmakingDifficulty(), isFirst);
    players[i].dropPod = m_Services.looks->GetRandomDropPodForBot(m_Terms.roomMatchmakingDifficulty(), isFirst);
  }
  return players;
}

}  // namespace QV::Networking
