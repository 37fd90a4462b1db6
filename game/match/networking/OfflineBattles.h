#pragma once
// Battles against bots alone. The bots come one by one, as people do, and when all seats are taken the battle starts.

#include "game/match/networking/BotPace.h"
#include "game/match/networking/IRealtimeObserver.h"

namespace QV::Networking {

class RealtimeConnection;

class OfflineBase : public IRealtimeObserver {
 public:
  using Mode = std::shared_ptr<const GameModeSetting>;
  OfflineBase(RealtimeConnection& owner, Mode mode);

  bool IsRunning() const override { return m_IsRunning; }
  void Disconnect() override { m_IsRunning = false; }
  void OnAllresourcesLoaded() override;
  int maxPlayedBattles() const override;
  int GetBotCount() const override { return m_ShownBots; }
  BotForGame GetBot(int index) const override { return m_Bots.at(size_t(index)); }
  int matchMakingDifficulty() const override { return m_MatchMakingDifficulty; }
  void FastStart();  // the bots that are still missing come at once

 protected:
  void addBot(int number, int heroLevel, int team, int seat);
  void show(int bots);
  bool isTime();     // whether the next bots come now; if so, it sets the time for those after them
  void startSlow();  // bots come slowly at first, then in quick and slow groups
  // Begins the match. `team` and `seat` are the player's own: the bot that takes over if he leaves gets them.
  void finish(int team, int seat);
  struct Range {
    int least, most;
  };
  Range takenAtStart(int free, int seats) const;
  int draw(Range range) const;
  BotPace pace() const;  // how quickly bots join

  RealtimeConnection& m_Owner;
  Mode m_Mode;
  std::vector<BotForGame> m_Bots;  // of the match, in the order of their seats
  int m_ShownBots = 0;             // the bots that have come so far
  int m_MatchMakingDifficulty = 0;
  int m_Step = 0;          // the `step` of BotPace, which decides when the next bots come
  double m_NextTick = -1;  // when the next bots come, by the server's clock; below 0: nothing has begun

 private:
  bool m_IsRunning = true;
};

// A battle in which everybody plays for himself.
class OfflineSingle : public OfflineBase {
 public:
  OfflineSingle(RealtimeConnection& owner, Mode mode, bool FTUEBattle);
  void DoUpdate(ConnectGameStatus status) override;

 private:
  bool m_Ftue;
};

// The player's team fills first. Then the other teams come, each as a whole.
class OfflineTeam : public OfflineBase {
 public:
  OfflineTeam(RealtimeConnection& owner, Mode mode);
  void DoUpdate(ConnectGameStatus status) override;

 private:
  void InitAddTeams();
  int inTeam() const { return m_Mode->config.TeamSize; }
  bool m_MyTeamShow = false;  // his team is whole, and the others have begun to come
};

}  // namespace QV::Networking
