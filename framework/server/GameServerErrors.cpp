/*
 * Turns a result code of the game server into the error object that tells the program how to
 * react. One switch picks the error's type, its text and, for clans, which data is to be loaded
 * again. Codes without an entry end in a null pointer, which callers must check for.
 */
#include "framework/server/GameServerErrors.h"

namespace QV::Server {

std::shared_ptr<const ServerError> gameErrorOf(int code, const std::string& actionId) {
  using enum DatabaseErrorCodes;
  using enum ClanServerError::DataRefresh;
  // Keeps the code in the error, for ToString; clan errors below don't store it.
  auto info = [&](const char* title, const char* text) { return std::make_shared<InfoServerError>(title, text, code); };
  auto silent = [&](const char* text) { return std::make_shared<SilentServerError>("Error", text, code); };
  auto clan = [](const char* text, bool isInfo, ClanServerError::DataRefresh refresh) {
    return std::make_shared<ClanServerError>(text, isInfo, refresh);
  };
  // The cast is valid for every int, as the enum's underlying type is int. A number without a name
  // matches no case.
  switch (DatabaseErrorCodes(code)) {
    case LoginFailed: return std::make_shared<FatalServerError>("LoginFailed", true);
    case PlayerDataNotExist: return std::make_shared<FatalServerError>("PlayerDataNotExist", true);
    case TeamCodeNotFound: return info("ID_Team_Error", "ID_TeamNotFound");
    case CantJoinSameTeam: return info("ID_Team_Error", "ID_CanNotJoinToYou");
    case DifferentVersion: return info("ID_Team_Error", "ID_IncompatibleClients");
    case PlayerInBattle: return info("ID_Team_Error", "ID_NoJoinInBattle");
    case friendlistFullMy: return info("ID_Info_Error", "ID_Friendlist_Full");
    case friendlistFullOther: return info("ID_Info_Error", "ID_Other_Friendlist_Full");
    case friendlistNoRequest: return info("ID_Info_Error", "ID_NotValid_Request");
    case friendlistAlreadyFriend: return info("ID_Info_Error", "ID_Error_Already_Friends");
    // The action's id goes into the text, so it shows which request met the change.
    case friendlistChanged: return std::make_shared<AutoRetryError>("friendlistChanged while " + actionId);
    case friendlistCrossRequest: return silent("Cross request, do again as accept");
    case OfferNothingToAdd: return silent("Nothing to offer");
    // The refresh depends on what was asked: "acceptclanrequest" reloads ClanRequest, another
    // action, such as joining, reloads everything with Full.
    case AlreadyInClan: return clan("ID_Clan_Already_In", false, actionId == "acceptclanrequest" ? ClanRequest : Full);
    case ClanEmblemWrongBg:
    case ClanEmblemFrongFg: return clan("ID_Clan_Locked_Emblem", false, Full);
    case ClanWrongFlag: return clan("ID_Clan_Flag_NotExist", false, Full);
    case ClanNotIn: return clan("ID_Clan_Not_In", false, Full);
    case ClanWrongId: return clan("ID_Clan_Wrong_Id", false, Full);
    case ClanNoPermission: return clan("ID_Clan_Not_Eligible", false, ClanData);
    // Has the arguments of the other clan errors but its own type, so a handler can single it out.
    case ClanNotExist: return std::make_shared<ClanNotExistError>("ID_Clan_Not_Exist", false, Full);
    case ClanAutojoinOff:
    case ClanAutojoinLimited: return std::make_shared<ClanJoinFail>("ID_Clan_Can_Not_Join");
    case ClanIsFull: return std::make_shared<ClanJoinFail>("ID_Clan_Is_Full");
    case ClanLeaderCanNotLeave: return clan("ID_Clan_Leader_can_not_leave", false, Full);
    case ClanAlreadyDone: return clan("ID_Clan_Done_By_Other", true, ClanData);
    case ClanWrongRank:
    case ClanTooManyRank: return clan("ID_Clan_Rank_Change_Fail", false, ClanData);
    case ClanTooManyRequest:
    case ClanRequestAgain: return clan("ID_Clan_Send_Request_Fail", false, ClanData);
    case ClanRequestNotExist:
    case ClanRequestAccepted:
    case ClanRequestDeclined: return clan("ID_Clan_Request_invalid", false, ClanRequest);
    // Treated like an unknown code. Naming it keeps the switch complete, so a compiler can warn
    // when a new code is added to the enum without a case.
    case ClanLocked: break;
  }
  return nullptr;
}

}  // namespace QV::Server
