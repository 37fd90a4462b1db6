/*
 * Turns the events for a match's end and for a player's death into the data of the end screens.
 * The constructors find the mode by casting the event's data to its possible types, and that
 * decides what localPlace means and who is listed in playersInfo.
 */
#include "game/match/control/EndGameScreenData.h"

#include "engine/core/Log.h"

namespace QV::Gui {

using namespace Events;

PlayerInfo infoOf(const EndGamePlayerData& player, bool isLocalTeam, size_t inTeamIndex) {
  PlayerInfo info;
  info.isLocal = player.isLocal;
  info.isLocalTeam = isLocalTeam;
  info.name = player.playerName;
  info.legendLink = player.legendLink;
  info.heroLevel = player.heroLevel;
  info.playerTitle = player.playerTitle;
  info.playerIcon = player.playerIcon;
  info.playerFlag = player.playerFlag;
  info.winStreak = player.originalWinstreak;
  info.inTeamIndex = uint8_t(inTeamIndex);
  info.inPartyIndex = player.inPartyIndex;
  return info;
}

// Keeps its own copy of the event. It is stored before the body runs, which the call of teams() in
// the last branch relies on.
EndGameScreenData::EndGameScreenData(const ShowGameEndEvent& end)
    : gameType(end.data->gameType), showGameEndEvent(std::make_shared<ShowGameEndEvent>(end)) {
  if (const auto* solo = dynamic_cast<const SoloGameEndData*>(end.data.get())) {
    // Without a first player, localPlace stays 0 and nobody is listed.
    if (solo->playersForPlaces.empty() || !solo->playersForPlaces[0]) return;
    const EndGamePlayerData& first = *solo->playersForPlaces[0];
    playersInfo = {infoOf(first, first.isLocal, 0)};
    localPlace = first.isLocal ? 1 : -1;
  } else if (const auto* team = dynamic_cast<const TeamGameEndData*>(end.data.get())) {
    localPlace = team->winLocal ? 1 : -1;
    if (team->teams.empty()) return;
    const EndGameTeamData& best = team->teams[0];
    // Empty slots are skipped but still counted, so a player keeps his slot's number: with slot 1
    // empty, the others are 0 and 2.
    for (size_t i = 0; i < best.players.size(); i++)
      if (best.players[i]) playersInfo.push_back(infoOf(*best.players[i], best.isLocalTeam, i));
  } else if (const auto* sides = teams()) {
    // Stored as a plain number; resultOfSides() casts it back.
    localPlace = int(sides->gameMatchResult);
  }
}

EndGameScreenData::EndGameScreenData(const PlayerInfo& killer, std::shared_ptr<const KilledByData> killedBy,
                                     const DieEventData& death)
    : playersInfo{killer}, killedByData(std::move(killedBy)), gameType(death.gameType) {
  // Modes with two sides have no place here: localPlace stays 0 and the score so far is kept
  // instead.
  if (const auto* solo = dynamic_cast<const DeathmatchDieData*>(&death)) localPlace = int(solo->place);
  else if (const auto* team = dynamic_cast<const TeamDeathmatchDieData*>(&death)) localPlace = int(team->teamPlace);
  else if (const auto* hunt = dynamic_cast<const HeadHunterDieData*>(&death)) showGameEndEvent = hunt->endEventData;
  else if (const auto* payload = dynamic_cast<const PayloadDieData*>(&death)) showGameEndEvent = payload->endEventData;
}

EndGameScreenData::EndGameScreenData(const TeamDeathmatchDieData& death)
    : localPlace(int(death.teamPlace)),
      playersInfo{death.localPlayerKillPlayer},
      killedByData(death.localPlayerKillType),
      gameType(death.gameType) {}

// Null without an end event, and also if its data is of another kind.
const TeamEndGameDataBase* EndGameScreenData::teams() const {
  return showGameEndEvent ? dynamic_cast<const TeamEndGameDataBase*>(showGameEndEvent->data.get()) : nullptr;
}

}  // namespace QV::Gui
