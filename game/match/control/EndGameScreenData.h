#pragma once
#include "game/flow/events/MatchEvents.h"

namespace QV::Gui {

// What every end screen of a match is told. It is also an event: whoever comes back into a match in which his hero is
// dead gets his end screen by it.
struct EndGameScreenData {
  int localPlace = 0;  // from 1; or 1 and -1 for won and lost; or a result, as resultOfSides tells
  std::vector<Events::PlayerInfo> playersInfo;               // the killer, or the winners
  std::shared_ptr<const Events::KilledByData> killedByData;  // none: nobody died
  GameType gameType{};
  std::shared_ptr<const Events::ShowGameEndEvent> showGameEndEvent;  // none: it goes on

  EndGameScreenData() = default;
  explicit EndGameScreenData(const Events::ShowGameEndEvent& end);
  explicit EndGameScreenData(const Events::SomeoneDiedEvent& death)
      : EndGameScreenData(death.killer, death.killedByData, *death.modeSpecificData) {}
  EndGameScreenData(const Events::PlayerInfo& killer, std::shared_ptr<const Events::KilledByData> killedBy,
                    const Events::DieEventData& death);
  explicit EndGameScreenData(const Events::TeamDeathmatchDieData& death);

  // Whoever falls in the lead comes first, too, where nobody comes back. There is nothing to celebrate, though.
  bool isWon() const { return localPlace == 1 && !hasNoWinner(); }
  bool hasOtherWon() const { return localPlace == -1 && !hasNoWinner(); }
  bool hasNoWinner() const { return showGameEndEvent && showGameEndEvent->data->showForMe; }
  // How two sides stand; none where it isn't about sides.
  const Events::TeamEndGameDataBase* teams() const;
  std::optional<GameMatchResult> resultOfSides() const {
    return teams() ? std::optional(GameMatchResult(localPlace)) : std::nullopt;
  }
};

Events::PlayerInfo infoOf(const Events::EndGamePlayerData& player, bool isLocalTeam, size_t inTeamIndex);

}  // namespace QV::Gui
