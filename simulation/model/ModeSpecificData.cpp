#include "simulation/model/ModeSpecificData.h"

#include "simulation/model/Frame.h"

// Each game mode has its own struct of player data, and visit() passes on the one in use. If that struct lacks the
// field that a function reads, the function returns a neutral value.

int32_t ModeSpecificPlayerData::dieFrame() const {
  int32_t result = INT32_MAX;
  visit([&](const auto& mode) {
    // Callers hide a dead body some time after its dieFrame. In a deathmatch nobody comes back and bodies stay, hence
    // its dieFrame isn't returned.
    constexpr bool isDeathmatch = std::is_same_v<std::remove_cvref_t<decltype(mode)>, DeathmatchSpecific>;
    if constexpr (!isDeathmatch && requires { mode.dieFrame; }) result = mode.dieFrame;
  });
  return result;
}

int32_t ModeSpecificPlayerData::respawnFrame() const {
  int32_t result = 0;
  visit([&](const auto& mode) {
    if constexpr (requires { mode.respawnIn; }) result = mode.respawnIn;
    if constexpr (requires { mode.respanwFrame; }) result = mode.respanwFrame;
  });
  return result;
}

uint16_t ModeSpecificPlayerData::assists() const {
  uint16_t result = 0;
  visit([&](const auto& mode) {
    if constexpr (requires { mode.assists; }) result = mode.assists;
  });
  return result;
}

void ModeSpecificPlayerData::setAssists(uint16_t assists) {
  visit([&](auto& mode) {
    if constexpr (requires { mode.assists; }) mode.assists = assists;
  });
}

uint16_t ModeSpecificPlayerData::reviveFrames() const {
  uint16_t result = 0;
  visit([&](const auto& mode) {
    if constexpr (requires { mode.reviveFrames; }) result = mode.reviveFrames;
  });
  return result;
}

void ModeSpecificPlayerData::setReviveFrames(uint16_t frames) {
  visit([&](auto& mode) {
    if constexpr (requires { mode.reviveFrames; }) mode.reviveFrames = frames;
  });
}

void ModeSpecificPlayerData::UpdateAfterDie(const Frame& f, PlayerRef player) {
  bool never = is<TutorialSpecific>() && player.slot() > 1;  // in the tutorial, only the player and his ally come back
  visit([&](auto& mode) {
    if constexpr (requires { mode.canReviveAfter; }) {
      mode.reviveFrames = 0;
      mode.canReviveAfter = never ? INT32_MAX : f.In(3) + 1;
    }
    if constexpr (requires { mode.deaths; }) mode.deaths++;
  });
}

bool ModeSpecificPlayerData::CanRevive(const Frame& f) const {
  bool result = false;
  visit([&](const auto& mode) {
    if constexpr (requires { mode.canReviveAfter; }) result = mode.canReviveAfter < f.Number;
  });
  const TeamDeathmatchSpecific* team = get<TeamDeathmatchSpecific>();
  return result && !(team && team->endPlace);
}

void ModeSpecificPlayerData::AddReviveFrame() {
  setReviveFrames(uint16_t(reviveFrames() + (is<TutorialSpecific>() ? 3 : 1)));
}
