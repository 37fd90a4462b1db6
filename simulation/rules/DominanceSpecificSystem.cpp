/*
 * Gives points each frame to the players who hold an area, and ends the match when a team has
 * enough. OnInit prepares the controlling teams and each player's score data. Update collects the
 * living players in each area and scores it if they are all of one team, then has CheckEnd add up
 * the players' points by team. Points are kept per player; the team sums are made afresh each
 * time.
 */
#include "simulation/rules/DominanceSpecificSystem.h"

#include "simulation/combat/EndGame.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr int FIRST_SHARE = 4;  // points a frame by the first player in an area; the second gives 2, the third 1
}  // namespace

void DominanceSpecificSystem::OnInit(Frame& f) {
  if (f.Config().gameType != GameType::TeamDominance) return;
  f.logInfo("#DOMINANCE# init for mode {0}", f.Config().gameType);
  f.Global().modeSpecific.dominanceData().controllingTeams.fill(NO_TEAM);
  for (PlayerHolder& holder : f.players())
    holder.modeData.dominance();  // creates the data: players who die before it exists wouldn't come back
}

void DominanceSpecificSystem::Update(Frame& f) {
  auto& controllingTeams = f.Global().modeSpecific.dominanceData().controllingTeams;
  const auto& places = mapData(f).dominancePlaces;
  bool anyScored = false;
  // The smaller size counts, so a map with more places than controllingTeams can hold doesn't
  // write past its end.
  for (size_t place = 0; place < std::min(places.size(), controllingTeams.size()); place++) {
    const Circle& area = places[place];
    std::array<PlayerHolder*, MAX_PLAYERS> inside;
    int count = 0;
    bool contested = false;
    for (const Hit2D& hit : f.Physics().overlap(Shape2D::circle(area.radius), area.center, 0, EngineLayers::PlayerMask,
                                                HIT_KINEMATICS | HIT_DYNAMICS, {area.hDown, area.hTop})) {
      const LiveData* live = f.get<LiveData>(hit.entity);
      if (!f.has<PlayerCharacter>(hit.entity) || !live || live->hp == 0 || !live->myOwner.valid() ||
          count == MAX_PLAYERS)
        continue;
      inside[size_t(count)] = &f.Global().playerHolders[live->myOwner];
      // The first player is compared with himself, so an area with one player is never contested.
      contested |= inside[size_t(count++)]->team != inside[0]->team;
    }
    bool held = count > 0 && !contested;
    // Integer halving gives 4, 2, 1, then 0: three players earn their team 7 points a frame, and a
    // fourth adds nothing. Who gets which share depends on the order of the hits.
    for (int i = 0, points = FIRST_SHARE; held && i < count; i++, points /= 2) {
      uint16_t& scored = inside[size_t(i)]->modeData.dominance().scoredPoinst;
      scored = uint16_t(scored + points);
    }
    anyScored |= held;
    // Points are added in every frame, but the controlling team changes in verified frames only.
    if (f.IsVerified) controllingTeams[place] = held ? inside[0]->team : NO_TEAM;
  }
  if (anyScored) CheckEnd(f);
}

void DominanceSpecificSystem::CheckEnd(Frame& f) {
  int sums[2] = {};
  for (PlayerHolder& holder : f.players())
    if (holder.team < 2) sums[holder.team] += holder.modeData.dominance().scoredPoinst;
  // Both teams may reach the goal in one frame: the one with more points wins. With equal points, the match goes on.
  int winner = sums[1] > sums[0];
  // At 60 frames a second the goal is 14400 points.
  if (sums[winner] < SECONDS_TO_WIN * f.updateRate() || sums[0] == sums[1]) return;
  EndGame::SetGameEnded(f);
  // Without this, the next scoring frame would raise the end of the game again.
  f.SystemDisable<DominanceSpecificSystem>();
  f.raise(EventTeamGameEnd{.winnerTeam = winner, .cameraLookPoint = {}, .cameraLookH = -1});
}
