#pragma once
// What a match's scene asks about the room in which its players met. A battle offline has such a room, too.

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
  virtual int mapVariant() const = 0;  // which variant of the map's scene; 0: the scene as it is
  virtual HeroBossDef GetHeroBossHero(bool forceDefault) const = 0;
  virtual int roomMatchmakingDifficulty() const = 0;
  // Whether tokens can be won for the shop of the hero of the week, and for that of the scavenger hunt.
  virtual bool activeHotw() const = 0;
  virtual bool activeSh() const = 0;
  virtual std::string huntTheme() const = 0;  // name of a preset (ScavengeHuntTheme)
  virtual bool isFtue() const = 0;            // one of the player's first battles

  // The bots that have joined the battle so far, in places that no player has taken.
  virtual int GetBotCount() const = 0;
  virtual BotForGame GetBot(int index) const = 0;

  virtual bool DisconnectIfConnected() = 0;  // false: it was a battle offline
};

}  // namespace QV
