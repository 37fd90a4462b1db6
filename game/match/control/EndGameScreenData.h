#pragma once
#include "game/flow/events/MatchEvents.h"

namespace QV::Gui {

// What every end screen of a match is told. It is also an event: it opens the end screen of a player who comes back
// into a match in which his hero is dead.
struct EndGameScreenData {
  // After a death: the place of the player or his team; 0: none.
  // At the end of a match between two sides (teams() isn't null): a GameMatchResult.
  // At the end of any other match: 1 if the player or his team is first, -1 if not.
  int localPlace = 0;
  std::vector<Events::PlayerInfo> playersInfo;               // the killer, or the winners
  std::shared_ptr<const Events::KilledByData> killedByData;  // how the player died; null at the match's end
  GameType gameType{};
  // How the match ended. After a death in Payload or in HeadHunter with two teams: the score so far. Otherwise null.
  std::shared_ptr<const Events::ShowGameEndEvent> showGameEndEvent;

  EndGameScreenData() = default;
  explicit EndGameScreenData(const Events::ShowGameEndEvent& end);
  explicit EndGameScreenData(const Events::SomeoneDiedEvent& death)
      : EndGameScreenData(death.killer, death.killedByData, *death.modeSpecificData) {}
  EndGameScreenData(const Events::PlayerInfo& killer, std::shared_ptr<const Events::KilledByData> killedBy,
                    const Events::DieEventData& death);
  explicit EndGameScreenData(const Events::TeamDeathmatchDieData& death);

  // localPlace can be 1 or -1 even if nobody has won the match.
  bool isWon() const { return localPlace == 1 && !hasNoWinner(); }
  bool hasOtherWon() const { return localPlace == -1 && !hasNoWinner(); }
  bool hasNoWinner() const { return showGameEndEvent && showGameEndEvent->data->showForMe; }
  // How the two sides stand; null in modes without two sides.
  const Events::TeamEndGameDataBase* teams() const;
  std::optional<GameMatchResult> resultOfSides() const {
    return teams() ? std::optional(GameMatchResult(localPlace)) : std::nullopt;
  }
};

Events::PlayerInfo infoOf(const Events::EndGamePlayerData& player, bool isLocalTeam, size_t inTeamIndex);

}  // namespace QV::Gui
