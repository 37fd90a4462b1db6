#pragma once
// What a match's scene asks of the room in which its players have met, or would have met.

#include <string>

#include "game/heroes/roster/BotForGame.h"
#include "game/match/builders/HeroBossDef.h"

enum class BattleEffect : uint8_t;

namespace QV {

class IMatchRoom {
 public:
  virtual ~IMatchRoom() = default;

  virtual BattleEffect battleEffect1() const = 0;
  virtual BattleEffect battleEffect2() const = 0;
  virtual int mapVariant() const = 0;  // of the map's scene; 0: as it is
  virtual HeroBossDef GetHeroBossHero(bool forceDefault) const = 0;
  virtual int roomMatchmakingDifficulty() const = 0;
  // There is a hero of the week, or a scavenger hunt: tokens for its shop can be won.
  virtual bool activeHotw() const = 0;
  virtual bool activeSh() const = 0;
  virtual std::string huntTheme() const = 0;  // ScavengeHuntTheme
  virtual bool isFtue() const = 0;            // one of the player's first battles

  // Bots and what they wear, to be loaded. Names and looks in the match come from its own configuration.
  virtual int GetBotCount() const = 0;
  virtual BotForGame GetBot(int index) const = 0;

  virtual bool DisconnectIfConnected() = 0;  // false: it was a battle offline
};

}  // namespace QV
