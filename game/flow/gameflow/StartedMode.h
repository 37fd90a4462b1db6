#pragma once
// A game flow in which a battle of one mode has begun, and nothing else ever happens. For tests, and for programs that
// show windows alone.

#include "game/flow/events/IGameFlow.h"
#include "game/gear/match/GearRecords.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV {

struct StartedMode : engine::Referable, IGameFlow {
  explicit StartedMode(std::shared_ptr<const GameModeSetting> mode) : mode(std::move(mode)) {}
  std::shared_ptr<const GameModeSetting> StartedGameMode() const override { return mode; }
  bool isInGameState() const override { return true; }
  bool keepInGameAfterDisconnect() const override { return true; }
  void setKeepInGameAfterDisconnect(bool) override {}
  const AttachmentSlotsData& attachmentSlotsData() const override { return gear; }
  int cachedModifiersDifficulty() const override { return 0; }
  Events::TeamCreatingState teamState() const override { return Events::TeamCreatingState::NoTeam; }
  bool isJoining() const override { return false; }
  bool isFree() const override { return !isInParty(); }
  bool mayJoin() const override { return isFree(); }
  int inTeamIndex() const override { return 0; }
  int othersInParty() const override { return 0; }
  int GetInPartyIndex(const std::string&) const override { return NOT_IN_PARTY; }
  bool NeedBoostedBattle() const override { return false; }
  void ModeChanged() override {}
  void AllowReconnect() override {}
  void EndGame() override {}
  std::shared_ptr<const GameModeSetting> mode;
  AttachmentSlotsData gear;
};

}  // namespace QV
