#pragma once

namespace QV::Server {

// How long a name may be, in characters. Clients check it while the player types, and the server refuses names of other
// lengths.
struct NameLength {
  int least, most;
};
constexpr NameLength PLAYER_NAME{3, 12}, CLAN_NAME{5, 20};

// In gold, for a player's new name. The price of a clan's new name is ChangeNameCost in ClanConstants.
constexpr int PLAYER_NAME_PRICE = 0;

}  // namespace QV::Server
