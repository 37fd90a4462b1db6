/*
 * Looks up, removes and counts the members of a party. All of it works on the `mates` vector,
 * which doesn't contain the player himself, so limits on the party's size must add one for him.
 * Who leads follows from the player's seat and the mates' isLeader.
 */
#include "game/match/networking/Party.h"

#include "game/match/builders/GameModeSetting.h"
#include "game/match/networking/RealtimePartyBuilder.h"

namespace QV::Networking {
using enum Events::TeamCreatingState;

// The pointer leads into `mates`, so it must not be used after a mate is added or removed.
const Party::Mate* Party::find(const std::string& id) const {
  const auto found = std::ranges::find(mates, id, &Mate::playerId);
  return found == mates.end() ? nullptr : &*found;
}
const Party::Mate* Party::absent(const std::string& id) const {
  const Mate* mate = find(id);
  return mate && !mate->isOnline ? mate : nullptr;
}
const Party::Mate* Party::leader() const {
  const auto found = std::ranges::find_if(mates, &Mate::isLeader);
  return found == mates.end() ? nullptr : &*found;
}
bool Party::isAlone() const { return std::ranges::none_of(mates, &Mate::isOnline); }
bool Party::isJoining() const {
  return !isOwn() && std::ranges::none_of(mates, [](const Mate& mate) { return mate.isOnline || mate.isReturning; });
}

bool Party::remove(const std::string& id) {
  return std::erase_if(mates, [&](const Mate& mate) { return mate.playerId == id; }) > 0;
}
void Party::awaitReturn() {
  for (Mate& mate : mates) mate.awaitReturn();
}
// A party without mates keeps waiting: all_of() alone would call an empty list ready.
void Party::countReady() {
  if (!isOwn()) return;
  const bool areAllReady = !mates.empty() && std::ranges::all_of(mates, &Mate::isReady);
  state = areAllReady ? AllReady : WaitingTillAllReady;
}

int Party::placesIn(const GameModeSetting& mode) {
  return std::min(mode.config.TeamSize, RealtimePartyBuilder::MAX_PARTY_SIZE);
}
// Mates who aren't there lose their places first, then those who came last. The leader takes up a place, too.
Party::Mates Party::withoutPlaceIn(const GameModeSetting& mode) const {
  // Works on a copy, so the party itself stays as it is. With 3 places and 3 mates, 3 >= 3 holds
  // once: one mate leaves, two stay, and the third place is the leader's.
  Mates staying = mates, leaving;
  while (int(staying.size()) >= placesIn(mode)) {
    auto next = std::ranges::find(staying, false, &Mate::isOnline);
    // Everybody is online, so find() gave the end; one step back is the mate who came last.
    if (next == staying.end()) next--;
    leaving.push_back(*next);
    staying.erase(next);
  }
  return leaving;
}
std::string Party::namesOf(const Mates& mates) {
  std::string names;
  for (const Mate& mate : mates)
    if (!mate.name.empty()) names += (names.empty() ? "" : ", ") + mate.name;
  return names;
}

}  // namespace QV::Networking
