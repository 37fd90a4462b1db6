/*
 * Turns the records of deaths and of a match's end into text, and puts the lines of a team in
 * order. Each kind of death gives two strings: ToString for the log and SourceToAnaliticName for
 * analytics, where NPC kinds are looked up by index in the NpcsAssetCreator that the caller
 * passes. For a team's table, CountAndSort must run after the lines are filled in, because
 * GetLocalPlayer relies on the index that it stores.
 */
#include "game/flow/events/BattleEndRecords.h"

#include <algorithm>

#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/model/Globals.h"

namespace QV::Events {

static std::string numberOf(PlayerRef player) { return std::to_string(player.slot()); }
template <class E> static std::string text(E value) { return std::string(nameOf(value)); }

// ---- What killed somebody

std::string KilledByPlayer::ToString() const { return numberOf(player) + ": spawn kill or error"; }
std::string KilledByPlayer::SourceToAnaliticName(const NpcsAssetCreator*) const { return "spawn explosion"; }

static std::string nameOfWeapon(const WeaponConcreteTier* weapon) {
  return weapon ? weapon->configRow.WeaponName : "unknown";
}

std::string KilledByWeapon::ToString() const {
  return numberOf(player) + ": kill by weapon " + nameOfWeapon(weapon) + " of type " + std::to_string(sourceType);
}
std::string KilledByWeapon::SourceToAnaliticName(const NpcsAssetCreator*) const {
  return "weapon-" + nameOfWeapon(weapon);
}

// The sign is checked before the cast, since a negative index would become a huge size_t. Null
// means that there is no such kind, so callers need a fallback name.
static const NpcKind* kindIn(const std::vector<NpcKind>& kinds, int index) {
  return index >= 0 && size_t(index) < kinds.size() ? &kinds[size_t(index)] : nullptr;
}

std::string KilledByGadget::ToString() const { return numberOf(player) + ": kill by gadget " + text(ability); }
std::string KilledByGadget::SourceToAnaliticName(const NpcsAssetCreator* npcs) const {
  if (player != owner::MERCENARIES) return "gadget-" + text(ability);
  // For mercenaries sourceType is an index into their list, and the kind's level ends the name:
  // level 2 gives "Grenade-2". Without a kind the name stays "Grenade-".
  const NpcKind* kind = npcs ? kindIn(npcs->mercenaries, sourceType) : nullptr;
  return "Grenade-" + (kind ? std::to_string(kind->level) : "");
}

std::string KilledByPlayerability::ToString() const {
  return numberOf(player) + ": kill by player ability " + text(ability);
}
std::string KilledByPlayerability::SourceToAnaliticName(const NpcsAssetCreator*) const {
  return "ability-" + text(ability);
}

std::string KilledByEffect::ToString() const { return numberOf(player) + ": kill by " + text(effect); }
std::string KilledByEffect::SourceToAnaliticName(const NpcsAssetCreator*) const {
  // Only a trail's name begins with its damage element; other effects are named alone.
  return (effect == PlayerSpecialKill::Trail ? text(damageElemet) + " " : "") + text(effect);
}

std::string KilledByGame::ToString() const { return "KILL BY GAME: type " + text(killType); }
std::string KilledByGame::SourceToAnaliticName(const NpcsAssetCreator* npcs) const {
  if (killType != SpecialKills::ZombieHit) return text(killType);
  // For a zombie's hit entityData is the index of its kind. A typeData of 1 replaces the weapon's
  // name, even if the kind is known.
  const NpcKind* kind = npcs ? kindIn(npcs->zombies, entityData) : nullptr;
  const std::string weapon = kind ? kind->weapon : "Hit";
  return (kind ? kind->name : "Zombie") + (typeData == 1 ? "ZombieExplosion" : weapon);
}

// ---- The lines of the table at the end of a match

std::string EndGamePlayerData::ToString() const {
  return playerName + " (" + std::to_string(playerNum) + (isLocal ? " local" : "") + "), ability " +
         text(legendLink.ability) + ", skin " + std::to_string(legendLink.skinVariant) + " - bot varian " + botPresset;
}

bool EndGamePlayerKillAssist::operator<(const EndGamePlayerKillAssist& other) const {
  // Kills and assists are negated so that higher numbers come first, while slots ascend. As slots
  // differ, no two lines tie, and the unstable sort still gives one fixed order.
  return std::tuple(-kills, -assists, playerNum) < std::tuple(-other.kills, -other.assists, other.playerNum);
}

std::string EndGameTeamData::ToString() const {
  std::string lines = std::to_string(teamId) + "  " + std::to_string(place);
  for (const auto& player : players) lines += "\n     " + (player ? player->ToString() : "NULL!!!!");
  return lines;
}

const EndGamePlayerKillAssist* TeamEndDataBase::GetLocalPlayer() const {
  return isLocalTeam() ? &players[size_t(localPlayerIndex)] : nullptr;
}

void TeamEndDataBase::CountAndSort() {
  // Sorting comes first, because localPlayerIndex is a position in the sorted list. The total
  // restarts at 0, so the method can be called again after kills change.
  std::ranges::sort(players, std::less());
  auto local = std::ranges::find(players, true, &EndGamePlayerData::isLocal);
  localPlayerIndex = local == players.end() ? -1 : int(local - players.begin());
  totalKills = 0;
  for (const EndGamePlayerKillAssist& player : players) totalKills += player.kills;
}

const TeamEndDataBase& TeamEndGameDataBase::GetOtherTeam() const {
  // The remainder wraps the last team round to the first: of two teams, 0 gives 1 and 1 gives 0.
  return GetTeamData((localTeamIndex + 1) % teamCount());
}

}  // namespace QV::Events
