#pragma once

namespace QV::Server {

// How long a name may be, in characters. Clients say so while it is written, and the server refuses others.
struct NameLength {
  int least, most;
};
constexpr NameLength PLAYER_NAME{3, 12}, CLAN_NAME{5, 20};

constexpr int PLAYER_NAME_PRICE = 0;  // Gold, for a new one; a clan's is ChangeNameCost in ClanConstants

}  // namespace QV::Server
