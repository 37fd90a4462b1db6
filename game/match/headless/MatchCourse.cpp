/*
 * Collects figures on the flow of a match from two sides: hear() takes hits and kills from events,
 * look() reads the players' states after each tick. Both share m_LastHit, which hear() moves
 * forward and look() measures the lull from. Frame numbers of landing and death are kept by slot,
 * with 0 for "not yet", and scores are sampled once a second for halfTimeLeader().
 */
#include "game/match/headless/MatchCourse.h"

#include "game/match/headless/MatchStatistics.h"
#include "lockstep/physics/Transforms.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

void MatchCourse::hear(Frame& f, const RaisedEvent& event) {
  if (event.id == EventDamageDealed::KIND.id) {
    const auto& dealt = event.as<EventDamageDealed>();
    PlayerRef from = dealt.damageData.origin;
    // Damage by the zone or by NPCs, and damage to oneself, is no fight between players, so it
    // doesn't end a lull either.
    if (!isPlayer(from) || !isPlayer(dealt.hitted) || from == dealt.hitted) return;
    const auto* above = f.get<TransformVertical>(f.Global().playerHolders[from].character);
    const auto* below = f.get<TransformVertical>(dealt.hittedEntity);
    m_LastHit = f.Number;
    hits++;
    // Adds 1 if the heights differ by more than 0.4. If either side has no TransformVertical, the
    // hit counts as one on the same level.
    hitsAcrossLevels += above && below && fixed::abs(above->Position - below->Position) > 0.4_fp;
  }
  if (event.id == EventKilled::KIND.id) {
    const auto& killed = event.as<EventKilled>();
    PlayerRef killer = killed.damageData.origin;
    if (killed.killedType != EntityTypes::PlayerCharacter || !isPlayer(killer)) return;
    if (uint8_t team = f.Global().playerHolders[killer].team; team < 2) kills[team]++;
  }
}

// Whether the player has enemies left, but none on his screen, which is that of a phone held upright.
static bool isAlone(Frame& f, const PlayerHolder& holder) {
  // Half the sides of a view 17 wide and 34 deep, with the player in its middle. An enemy 8 to the
  // side and 16 ahead is seen, one 9 to the side is not.
  constexpr Fixed HALF_WIDTH = 8.5_fp, HALF_DEPTH = 17;
  const auto* own = f.get<Transform2D>(holder.character);
  bool hasEnemy = false;
  for (const PlayerHolder& other : f.players()) {
    const auto* there = other.state == PlayerState::Live ? f.get<Transform2D>(other.character) : nullptr;
    if (!own || !there || CompareHelpers::IsInSameTeam(f, holder.player, other.player)) continue;
    const Vec2 away = there->Position - own->Position;
    if (fixed::abs(away.x) < HALF_WIDTH && fixed::abs(away.y) < HALF_DEPTH) return false;
    hasEnemy = true;
  }
  return hasEnemy;
}

void MatchCourse::look(Frame& f) {
  bool hasFight = false;
  for (const PlayerHolder& holder : f.players()) {
    int &landed = m_Landed[size_t(holder.player.slot())], &died = m_Died[size_t(holder.player.slot())];
    bool isLiving = holder.state == PlayerState::Live;
    if (isLiving && !landed) landed = f.Number;
    // Time before the first landing counts neither as living nor as dead.
    if (!landed) continue;
    hasFight = true;
    (isLiving ? livingTicks : offTicks)++;
    aloneTicks += isLiving && isAlone(f, holder);
    if (!isLiving && !died) died = f.Number;
  }
  // Until somebody has landed the lull is held at zero, so waiting for the start isn't taken for
  // boredom.
  if (!hasFight || !m_LastHit) m_LastHit = f.Number;
  longestLull = std::max(longestLull, f.Number - m_LastHit);
  if (f.Number % f.updateRate() == 0) m_Scores.push_back(scores(f));
  // Built anew in each tick, so that it is right wherever the match stops. Landed in frame 120 and
  // died in 720 gives 600; still in his first life in frame 1000 gives 880.
  firstLives.clear();
  for (const PlayerHolder& holder : f.players())
    if (int landed = m_Landed[size_t(holder.player.slot())])
      firstLives.push_back((m_Died[size_t(holder.player.slot())] ? m_Died[size_t(holder.player.slot())] : f.Number) -
                           landed);
}

// The scores that decide the match, by player or team: coins, points for places held, or kills.
std::vector<int> MatchCourse::scores(Frame& f) {
  bool isAlone = f.Config().modeData.teamSize <= 1;
  std::vector<int> result(isAlone ? MAX_PLAYERS : 2);
  for (const PlayerHolder& holder : f.players()) {
    int own = holder.killed;
    if (auto* plunder = holder.modeData.get<PlunderSpecific>()) own = plunder->coins;
    if (auto* place = holder.modeData.get<DominanceSpecific>()) own = place->scoredPoinst;
    // Players alone have one sum per slot, teams share sums 0 and 1. A team number beyond these is
    // left out.
    if (size_t at = isAlone ? size_t(holder.player.slot()) : holder.team; at < result.size()) result[at] += own;
  }
  return result;
}

// Takes the sample in the middle: of 120 seconds, number 60. Scores of 4 and 2 give 0, while 3, 5
// and 5 give -1, as two share the top.
int MatchCourse::halfTimeLeader() const {
  if (m_Scores.empty()) return -1;
  const std::vector<int>& half = m_Scores[m_Scores.size() / 2];
  auto best = std::max_element(half.begin(), half.end());
  return std::count(half.begin(), half.end(), *best) > 1 ? -1 : int(best - half.begin());
}
