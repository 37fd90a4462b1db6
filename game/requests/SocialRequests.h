/*
 * Declares what the client asks of the server about messages, friends, clans and parties, and what
 * the replies hold. An action's constructor fills postData, and its template argument names the
 * reply. Four actions handle their success here: two bring the reply to the services they were
 * given, one passes the inbox on whole, and one only logs. The others define no handling of their
 * own, so their replies are for the code that sends them. The spelling of the keys varies from
 * request to request (clanid, playerId, toadd) and belongs to the server's protocol.
 */
#pragma once
// Requests of the inbox, friends, parties, other players' profiles and clans.

#include "framework/server/AllianceActions.h"
#include "game/requests/SocialServices.h"

namespace QV::Server {

// ---- The inbox. Messages that only tell the game something are deleted as soon as they are handled

struct GetAllMessagesResult : FriendsServerResponce {
  // Optional, so that a reply without an inbox can be told from one whose inbox is empty.
  std::optional<InboxDataRaw> inbox;
  JsonPart archive, clanRequests;
  int64_t nextClanWarCheck = 0;
  REPLY(FriendsServerResponce, inbox, archive, clanRequests, nextClanWarCheck)
};
// Fetches messages, and on request the friend list and the friend requests too, in one call. The
// services are passed in because a single reply can concern all three of them.
class GetAllMessagesAction : public ServerActionOf<GetAllMessagesResult> {
 public:
  GetAllMessagesAction(IInbox& inbox, IFriends& friends, IClans& clans, bool wantsFriends, bool wantsRequests);

 protected:
  void OnSuccess() override;

 private:
  void consume(const DatabaseMessage& message);
  engine::Ref<IInbox> m_Inbox;
  engine::Ref<IFriends> m_Friends;
  engine::Ref<IClans> m_Clans;
};
class QuestionaryDoneAction : public ServerActionOf<GetAllMessagesResult> {
 public:
  explicit QuestionaryDoneAction(IInbox& inbox) : ServerActionOf("questionaryopen"), m_Inbox(inbox) {}

 protected:
  void OnSuccess() override {
    // A missing inbox is handed over as an empty one, so the inbox service hears of every success.
    // Unlike in GetAllMessagesAction, no message is consumed here.
    m_Inbox->SetMessageResult(serverResult->inbox.value_or(InboxDataRaw{}), serverResult->archive);
  }

 private:
  engine::Ref<IInbox> m_Inbox;
};
struct ClaimMessageAction : ServerActionWithRewardResponse<RewardResponseObject> {
  explicit ClaimMessageAction(const std::string& id) : ServerActionWithRewardResponse("claimmessage"), messageId(id) {
    postData.set("messageId", id);
  }
  // Kept beside postData so that code which has the finished action can tell which message was
  // claimed. It is const, so it can't come to differ from the id that was posted.
  const std::string messageId;
};
struct DeleteMessageAction : ServerActionOf<DatabaseResultObject> {
  explicit DeleteMessageAction(const std::string& messageId) : ServerActionOf("deletemessage") {
    postData.set("messageId", messageId);
  }

 protected:
  // The reply brings nothing to store, so whoever sends this has to remove the message from the
  // client's own list.
  void OnSuccess() override { logResult(); }
};
struct ReadMessageCommand : ServerCommand {
  explicit ReadMessageCommand(const std::string& messageId) : ServerCommand("readmessage") {
    postData.set("messageId", messageId);
  }
};

// ---- Friends and parties

struct RequestFriendAction : ServerActionOf<FriendsServerResponce> {
  explicit RequestFriendAction(const std::string& playerId) : ServerActionOf("friendrequest") {
    postData.set("toadd", playerId);
  }
};
struct AcceptFriendAction : ServerActionOf<FriendsServerResponce> {
  explicit AcceptFriendAction(const std::string& playerId) : ServerActionOf("friendaccept") {
    postData.set("toadd", playerId);
  }
};
struct DenyFriendAction : ServerActionOf<DatabaseResultObject> {
  // Only this request wants `toAdd` with a capital A.
  explicit DenyFriendAction(const std::string& playerId) : ServerActionOf("frienddeny") {
    postData.set("toAdd", playerId);
  }
};
// Like a denial, this is answered without friend lists, so the client's own list doesn't change
// through the reply.
struct CancelFriendshipAction : ServerActionOf<DatabaseResultObject> {
  explicit CancelFriendshipAction(const std::string& playerId) : ServerActionOf("friendcancel") {
    postData.set("toremove", playerId);
  }
};
// Asks for the same two lists as GetAllMessagesAction, with the same flags, but without the
// messages. A list that wasn't asked for stays as it is.
class RefreshFriendsAction : public ServerActionOf<FriendsServerResponce> {
 public:
  RefreshFriendsAction(IFriends& friends, bool wantsFriends, bool wantsRequests);

 protected:
  void OnSuccess() override;

 private:
  engine::Ref<IFriends> m_Friends;
};
struct PlayerProfileResult : DatabaseResultObject {
  JsonPart profile, clan;
  REPLY(DatabaseResultObject, profile, clan)
};
struct GetPlayerProfileAction : ServerActionOf<PlayerProfileResult> {
  explicit GetPlayerProfileAction(const std::string& playerId) : ServerActionOf("playerprofile") {
    postData.set("playerId", playerId);
  }
};

// ---- Clans

struct CreateClanResultObject : UpdateAllianceResult {
  JsonPart clanData;  // the player's membership
  REPLY(UpdateAllianceResult, clanData)
};
// The reply has the player's membership besides the clan's data, as it has for joining and
// refreshing, so these three can be handled alike.
struct CreateClanServerAction : ServerActionOf<CreateClanResultObject> {
  CreateClanServerAction(int cost, const std::string& icon, int flag, const std::string& name)
      : ServerActionOf("createClan") {
    postData.set("cost", cost).set("clanIco", icon).set("clanFlag", flag).set("clanName", name);
  }
};
struct JoinClanServerAction : ServerActionOf<CreateClanResultObject> {
  explicit JoinClanServerAction(const std::string& clanId) : ServerActionOf("joinClan") {
    postData.set("clanid", clanId);
  }
};
struct ClanPlayerDataResult : DatabaseResultObject {
  JsonPart clanData;
  REPLY(DatabaseResultObject, clanData)
};
// Only asks to be let in. The reply therefore has the player's own clan data but not the clan's,
// which JoinClanServerAction gets.
struct JoinClanRequestAction : ServerActionOf<ClanPlayerDataResult> {
  explicit JoinClanRequestAction(const std::string& clanId) : ServerActionOf("requestjoinclan") {
    postData.set("clanid", clanId);
  }
};
struct AcceptJoinRequestAction : ServerActionOf<DatabaseResultObject> {
  explicit AcceptJoinRequestAction(const std::string& playerId) : ServerActionOf("acceptclanrequest") {
    postData.set("playerId", playerId);
  }
};
struct KickClanAction : ServerActionOf<DatabaseResultObject> {
  explicit KickClanAction(const std::string& playerId) : ServerActionOf("kickFromClan") {
    postData.set("toKick", playerId);
  }
};
struct FullClanResult : UpdateAllianceResult {
  std::vector<JsonPart> members;  // their profiles
  REPLY(UpdateAllianceResult, members)
};
// The flag myclan is sent only for the player's own clan; for others the key is left out, not sent
// as 0.
struct GetFullClanDataAction : ServerActionOf<FullClanResult> {
  GetFullClanDataAction(const std::string& clanId, bool isOwnClan) : ServerActionOf("getclandata") {
    postData.set("clanid", clanId).setIf(isOwnClan, "myclan", 1);
  }
};
struct JoinRequestResult : DatabaseResultObject {
  JsonPart requests;
  REPLY(DatabaseResultObject, requests)
};
// Names no clan, so the server has to find it from the player who asks. The same goes for
// RefreshClanDataAction.
struct GetClanJoinRequestsAction : ServerActionOf<JoinRequestResult> {
  GetClanJoinRequestsAction() : ServerActionOf("clanrequests") {}
};
struct RefreshClanDataAction : ServerActionOf<CreateClanResultObject> {
  RefreshClanDataAction() : ServerActionOf("refreshClanData") {}
};
// One type for four changes, as they differ only in the call's name and its fields and get the
// same reply. Create it through the functions below, which keep each name together with its keys.
struct UpdateClanBaseAction : ServerActionOf<UpdateAllianceResult> {
  using Ptr = std::shared_ptr<UpdateClanBaseAction>;
  static Ptr ChangeFlag(int flag) {
    return std::make_shared<UpdateClanBaseAction>("changeclanflag", TextMap().set("flag", flag));
  }
  static Ptr ChangeIcon(const std::string& icon) {
    return std::make_shared<UpdateClanBaseAction>("changeclanico", TextMap().set("ico", icon));
  }
  static Ptr ChangeTopic(const std::string& topic, int bucks) {
    return std::make_shared<UpdateClanBaseAction>("changeclantopic", TextMap().set("topic", topic).set("bucks", bucks));
  }
  static Ptr ChangeAutojoin(bool autojoin, int threshold) {
    // Both settings are sent each time, so to change one of them the caller must pass the present
    // value of the other.
    return std::make_shared<UpdateClanBaseAction>("changeclanautojoin",
                                                  TextMap().set("newValue", autojoin).set("newThreshold", threshold));
  }
  // Public because std::make_shared constructs the object from outside the class.
  UpdateClanBaseAction(const char* id, TextMap fields) : ServerActionOf(id) { postData = std::move(fields); }
};
struct LeaderboardServerResult : DatabaseResultObject {
  JsonPart clans, definition;
  int64_t endTime = 0;
  bool isMaintenance = false;
  REPLY(DatabaseResultObject, clans, definition, endTime, isMaintenance)
};
// Asks for the table of a single division; showing another one takes another request.
struct LoadClanWarLeaderboardAction : ServerActionOf<LeaderboardServerResult> {
  explicit LoadClanWarLeaderboardAction(int division) : ServerActionOf("clanwarldb") {
    postData.set("division", division);
  }
};
struct ClanShopSeenCommand : ServerCommand {
  ClanShopSeenCommand() : ServerCommand("clanshopshown") {}
};

}  // namespace QV::Server

namespace QV::Meta {

// The base is written with its namespace because QV::Meta is outside QV::Server. In the
// initializer the plain name is enough, as a class knows its base by that name.
struct PartyInviteAction : Corvane::Core::ServerActionOf<Corvane::Core::DatabaseResultObject> {
  explicit PartyInviteAction(const std::string& playerId) : ServerActionOf("partyinvite") {
    postData.set("toinvite", playerId);
  }
};

}  // namespace QV::Meta
