/*
 * Turns raw measurements of the relay's regions into one ping per region and a list sorted by
 * distance, and picks the region where a party should meet. FillByNetwork runs the sequence: it
 * hands each reached region to DoAdd, sorts the list and ends with AddDone. PlayerPingsWithHistory
 * overrides those two steps to smooth the pings and to time the next measurement. For a party,
 * GetBestRegion compares the `pings` maps of its members, which can be passed on as JSON.
 */
#include "game/flow/player/PlayerPings.h"

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

static std::string line(const std::string& region, const std::string& ping) { return region + ": " + ping + "\n"; }

// If a measurement reached only one region, the known pings of other regions are kept.
void PlayerPings::FillByNetwork(const Regions& regions) {
  std::string text = "Regions:\n";
  for (const auto& region : regions)
    text += line(region.code, region.wasPinged ? std::to_string(region.ping) : "no ping");
  engine::logInfo(text);
  const auto wasPinged = [](const auto& region) { return region.wasPinged; };
  const auto reached = std::ranges::count_if(regions, wasPinged);
  // AddDone isn't called here, so a measurement without any answer neither counts nor delays the
  // next one.
  if (reached == 0) return;
  const std::string& first = std::ranges::find_if(regions, wasPinged)->code;
  if (reached == 1 && pings.size() > pings.count(first)) return AddDone();

  // Only the two containers are emptied: the virtual Clear() would also wipe the history that
  // DoAdd still needs.
  pings.clear();
  sortedPings.clear();
  for (const auto& [code, ping, wasPinged, port] : regions) {
    if (!wasPinged) continue;
    auto known = pings.find(code);
    if (known == pings.end()) DoAdd(code, ping);
    else if (known->second != ping)
      engine::logError("Ping to " + code + " is in list multiple times and have different value " +
                       std::to_string(known->second) + " != " + std::to_string(ping) + ", cache first one");
  }
  std::ranges::stable_sort(sortedPings, {}, &std::pair<std::string, int32_t>::second);
  AddDone();
}

void PlayerPings::DoAdd(const std::string& region, int32_t ping) {
  pings[region] = ping;
  sortedPings.emplace_back(region, ping);
}

std::string PlayerPings::ToString() const {
  std::string text;
  for (const auto& [region, ping] : pings) text += line(region, std::to_string(ping));
  return text;
}

std::string PlayerPings::ToJson() const { return Corvane::Core::jsonText(pings); }

// Only `pings` is filled; sortedPings stays empty, so bestRegionId() of the result is "".
PlayerPings PlayerPings::fromJson(const std::string& text) {
  PlayerPings told;
  try {
    Corvane::Core::readJsonText(text, told.pings);
  } catch (const std::exception& error) {
    engine::logWarning("unreadable pings: " + std::string(error.what()));
    told.pings.clear();
  }
  return told;
}

std::string PlayerPings::GetBestRegion(const std::vector<const PlayerPings*>& allPings) {
  // The first entry must not be nullptr, and an empty list makes at() throw.
  std::map<std::string, int32_t> farthest = allPings.at(0)->pings;
  for (const PlayerPings* mate : allPings) {
    if (!mate) continue;
    // Regions that this mate lacks must go first, as at() below would throw for them.
    std::erase_if(farthest, [&](const auto& region) { return !mate->pings.contains(region.first); });
    for (auto& [region, ping] : farthest) ping = std::max(ping, mate->pings.at(region));
  }
  auto best = std::ranges::min_element(farthest, {}, [](const auto& region) { return region.second; });
  return best == farthest.end() ? "us" : best->first;
}

// ---- Over several measurements

bool PlayerPingsWithHistory::PingHistory::NeedAskAgain() const {
  const double passed = engine::Time::unscaledNow() - lastTime;
  return passed > PING_RECHECK || (count < int(HISTORY) && passed > PING_FIRST_DELAY);
}

// Returns the second largest of the region's last pings.
int32_t PlayerPingsWithHistory::PingHistory::AddPingForRegion(const std::string& region, int32_t ping) {
  std::vector<int32_t>& last = allPings[region];
  // The first ping fills all five places, so there is always a second largest: after 50, 60 and
  // 300 the list holds 50, 50, 50, 60, 300, and the result is 60.
  if (last.empty()) last.assign(HISTORY, ping);
  last.erase(last.begin());
  last.push_back(ping);
  std::vector<int32_t> sorted = last;
  std::ranges::sort(sorted);
  return sorted[HISTORY - 2];
}

void PlayerPingsWithHistory::Clear() {
  history = {};
  PlayerPings::Clear();
}
void PlayerPingsWithHistory::forget(const std::string& region) {
  // The region's history stays, so its old pings count again if it answers later.
  pings.erase(region);
  std::erase_if(sortedPings, [&](const auto& known) { return known.first == region; });
}
void PlayerPingsWithHistory::DoAdd(const std::string& region, int32_t ping) {
  PlayerPings::DoAdd(region, history.AddPingForRegion(region, ping));
}
void PlayerPingsWithHistory::AddDone() {
  history.lastTime = engine::Time::unscaledNow();
  history.count++;
}

}  // namespace QV::Meta
