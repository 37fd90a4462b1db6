#pragma once
// The player's clan, and what he can do in it. When the server sends news of the clan, this class publishes
// ClanStateChanged or ClanUpdated. Windows ask this class, and need no request of their own:
//
//   if (m_ClanManager->clanData()) show(*m_ClanManager->clanData());
//   bool isIn = co_await m_ClanManager->JoinClan(clan.id);

#include "framework/content/tables/ClanTables.h"
#include "framework/modules/Scene.h"
#include "framework/texts/FontPreloadManager.h"
#include "game/flow/player/PlayerData.h"
#include "game/looks/PlayerProfileCache.h"
#include "game/requests/PlayerCards.h"
#include "game/requests/SocialServices.h"
#include "game/social/clans/ClanRecords.h"

namespace QV::Events {
// News of the player's clan. When he enters or leaves one, ClanStateChanged (SocialServices.h) is published.
struct ClanUpdated {
  Meta::ClanDataRaw clanData;
};
struct ClanRequestsChanged {};    // requests of players who want to join the clan
struct ClanChangeRoleStarted {};  // somebody's rank is about to change
struct ClanFeatureUnlocked {};    // from now on the player may be in a clan
struct ClanLevelUp {
  std::string clanId;
  int beforeLevel, newLevel;
};
}  // namespace QV::Events

namespace QV::Meta {

class ClanWarManager;
class PlayerManager;

class ClanManager : public GameManager, public IDataAccessObject, public IClans, public IOwnClan {
 public:
  static constexpr int RANK_MEMBER = 0, RANK_OFFICER = 1, RANK_DEPUTY = 2, RANK_LEADER = 3;
  static constexpr int TOTAL_DIVISIONS = ClanWarSettings::DIVISIONS, EMBLEM_DEFAULT_FRAME = 0, EMBLEM_DEFAULT_ICO = 3;
  NEEDS(m_PlayerManager, m_ServerModule, m_Tables, m_Profiles, m_ClanWarManager)
  void Construct(LocalizationModule& localization);
  engine::Task<> InitAsync() override;

  // ---- What is known. None of these asks the server.
  bool isInClan() const { return !localClanId().empty(); }
  const std::string& localClanId() const;
  const ClanDataRaw* clanData() const { return m_ClanData ? &*m_ClanData : nullptr; }  // none: in no clan, or not known
  int rank() const { return isInClan() ? playerClanData().rank : -1; }
  bool hasAnyManagementRights() const { return rank() > RANK_MEMBER; }
  bool isUnlocked() const { return playerClanData().isUnlockded; }
  const ClanPlayerRaw& playerClanData() const { return m_Player.data(); }
  const ClanWarPlayerData& warData() const { return m_Wars.data(); }
  ClanShopRaw& clanShop() { return m_Player.data().shop; }
  int diamonds() const;  // the player's clan credits

  const std::vector<FriendRequestData>& joinRequests() const;  // empty for those who may not see them
  bool showRedBadge() const { return !joinRequests().empty(); }

  struct MatesOnline {
    int online, total;  // including the player himself
    bool isKnown;       // false: `online` counts the player alone, until ClanUpdated comes
  };
  MatesOnline GetLocalClanMatesOnlineCountInstant();

  // ---- What the tables say
  const ClanConstants& clanConfig() const;
  const ClanLevels& clanLevelsCfg() const;
  const EmblemBG& emblemBG() const;
  const EmblemIco& emblemIco() const;
  int createPriceGold() const { return price(ClanConstantsIds::CreateCost); }
  int changeNamePriceGold() const { return price(ClanConstantsIds::ChangeNameCost); }
  int mostOfRank(int rank) const;     // how many members can have this rank; 0: any number
  int recruitmentChangeCost() const;  // in bucks; the first change is free
  int topicChangeCost() const;        // in bucks; one a day is free
  const std::vector<ClanLevelReward>& levelRewards() const;
  int GetMaxClanPossibleMemberSlots() const;
  int GetNextSlotsUnlockLevel() const;  // -1: no higher level brings more room
  using EmblemPart = Gui::Clan::ClanEmblemIconPart;
  struct EmblemLock {
    bool isUnlocked;
    int lockLevel;  // of the clan; -1: every clan has it, INT_MAX: none gets it
  };
  EmblemLock IsEmblemUnlocked(EmblemPart part, int id) const;
  int GetMaxCpFromBattleInfoBox(int trophyRank) const;  // the most clan points that one battle can bring

  // ---- In and out. False: it failed, or isn't possible.
  engine::Task<bool> CreateClan(std::string clanName, std::string ico, int flag);
  // `joinType` or `flag` below 0: clans with any value are found.
  engine::Task<std::vector<ClanDataRaw>> Search(std::string searchName, int joinType, int flag);
  engine::Task<bool> JoinClan(std::string clanId);
  engine::Task<bool> AskForJoin(std::string clanId);
  bool isRequestLocked(const std::string& clanId) const;  // the player asked it a short while ago
  bool hasRequestsLeft() const;                           // the player may ask more clans today
  engine::Task<> LeaveClan();                             // for all members but the leader
  engine::Task<> DeleteClan();                            // for the leader alone

  // ---- Its members
  engine::Task<std::optional<ClanDetail>> GetFullClanData(std::string clanId = "");  // the player's own, if empty
  engine::Task<int> GetRoleCount(int role);
  engine::Task<bool> KickFromClan(std::string playerId);
  engine::Task<> ChangeRank(std::string playerId, int targetRank);
  engine::Task<> GetJoinRequestsAsync();
  engine::Task<> AcceptRequest(std::string playerId);
  engine::Task<> DeclineRequest(std::string playerId);

  // ---- How it looks
  engine::Task<bool> ChangeName(std::string newName);
  engine::Task<bool> ChangeRecruitMessage(std::string newMessage);
  engine::Task<bool> ChangeTopic(std::string newTopic);
  engine::Task<> ChangeFlag(int flag);
  engine::Task<> ChangeIcon(std::string newIcon);
  engine::Task<> ChangeAutojoin(bool autojoin, int threshold);

  // ---- For requests, the socket and other services
  engine::Task<> ForceRefreshClanDataAsync(bool canOutsideClan);
  void ForceRefreshClanData(bool canOutsideClan) override { (void)ForceRefreshClanDataAsync(canOutsideClan); }
  void GetJoinRequests() override { (void)GetJoinRequestsAsync(); }
  void LoadJoinRequests(const JsonPart& requests) override;
  void MarkChanged(int memberBalance) override;  // 1: a member came; -1: one left; 0: ranks changed
  void setNextWarCheck(int64_t time) override;
  JsonPart ownClan() const override;
  int ownClanRole() const override { return std::max(rank(), 0); }
  int64_t ownClanPoints() const override;

  void Save(ISerializationProvider&) override {}  // nothing of it is kept on the device
  void LoadObject(const AnyRecord& data) override;
  bool shouldLoadNull() const override { return true; }  // null: the player is in no clan

 private:
  template <class Raw> struct Part : DataAccessObject<Part<Raw>, Raw> {
    const Raw& data() const { return this->m_RawData; }
    Raw& data() { return this->m_RawData; }
  };
  int price(ClanConstantsIds id) const;
  int64_t now() const;
  void OnClanServerError(const ServerError& error);
  engine::Task<> reloadAfterError(bool areRequestsWrong);
  engine::Task<> ClanDataRefreshRoutine();
  void applyBattle(const Events::BattleRewarded& battle);

  void preload(const ClanDataRaw& clan);
  void apply(const JsonPart& alliance);  // takes over the clan's new record
  void enter(const JsonPart& alliance, const JsonPart& clanData);
  void forget();  // the player is in no clan any more
  engine::Task<> part(std::shared_ptr<ServerAction> request);
  bool canChange() const { return rank() >= RANK_DEPUTY && m_ClanData; }
  engine::Task<bool> ProcessChange(std::shared_ptr<ServerActionOf<UpdateAllianceResult>> action, int cost = 0,
                                   Wallet::Currency currency = Wallet::Currency::Bucks);
  engine::Task<> answerRequest(std::shared_ptr<ServerAction> answer, std::string playerId);

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  std::optional<FontPreloadManager> m_FontPreloadManager;
  engine::Ref<PlayerProfileCache> m_Profiles;
  engine::OptionalRef<ClanWarManager> m_ClanWarManager;

  Part<ClanPlayerRaw> m_Player;
  Part<ClanWarPlayerData> m_Wars;
  std::optional<ClanDataRaw> m_ClanData;
  std::optional<std::vector<std::string>> m_MemberIds;  // none: unknown, as after somebody came or went
  int64_t m_NextDataRefresh = 0;                        // 0: none is planned
  bool m_IsInMenu = false;
  std::vector<FriendRequestData> m_JoinRequests;
  mutable std::vector<ClanLevelReward> m_LevelRewardsCache;
};

}  // namespace QV::Meta
