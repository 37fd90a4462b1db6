#pragma once
// How far away each region of the relay is, and which one suits the player, or a whole party, best:
//
//   m_Pings.FillByNetwork(client.regions());   // after each measurement
//   client.connectToRegion(m_Pings.bestRegionId());

#include <cmath>

#include "framework/realtime/RealtimeClient.h"

namespace QV::Meta {

class PlayerPings {
 public:
  using Regions = std::vector<Corvane::Core::RelayRegionPing>;
  virtual ~PlayerPings() = default;

  std::map<std::string, int32_t> pings;                      // milliseconds by region
  std::vector<std::pair<std::string, int32_t>> sortedPings;  // the nearest first

  void FillByNetwork(const Regions& regions);
  virtual bool needAsk() const { return pings.empty(); }
  virtual void Clear() {
    pings.clear();
    sortedPings.clear();
  }
  int32_t bestRegionPing() const { return sortedPings.empty() ? INT32_MAX : sortedPings.front().second; }
  std::string bestRegionId() const { return sortedPings.empty() ? "" : sortedPings.front().first; }
  std::string ToString() const;
  std::string ToJson() const;                            // to send to the other players
  static PlayerPings fromJson(const std::string& text);  // empty, if the text can't be read

  // The region whose farthest player is nearest. The list begins with the player himself; nullptr stands for a player
  // whose pings aren't known yet.
  static std::string GetBestRegion(const std::vector<const PlayerPings*>& allPings);

 protected:
  virtual void DoAdd(const std::string& region, int32_t ping);
  virtual void AddDone() {}
};

// Keeps the last measurements, so that a single slow one doesn't count. Measurements are repeated, more often at first.
class PlayerPingsWithHistory : public PlayerPings {
 public:
  struct PingHistory {
    // Seconds from one measurement to the next: for the first few, and for all later ones.
    static constexpr double PING_FIRST_DELAY = 120, PING_RECHECK = 300;
    static constexpr size_t HISTORY = 5;
    double lastTime = 0;  // time of the last measurement, in seconds since the start of the program
    int count = 0;        // number of measurements
    std::map<std::string, std::vector<int32_t>> allPings;  // the last ones of each region, the newest last

    bool NeedAskAgain() const;
    int32_t AddPingForRegion(const std::string& region, int32_t ping);
  };
  PingHistory history;

  bool needAsk() const override { return PlayerPings::needAsk() || history.NeedAskAgain(); }
  // Pings are measured anew when they are next needed; until then, the old ones hold.
  void measureAgain() { history.lastTime = -HUGE_VAL; }
  void forget(const std::string& region);  // a region that can't be reached
  void Clear() override;

 protected:
  void DoAdd(const std::string& region, int32_t ping) override;
  void AddDone() override;
};

}  // namespace QV::Meta
