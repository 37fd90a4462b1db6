/*
 * Defines the game's own result codes and a family of errors whose types and flags say how to
 * react to them. gameErrorOf creates them from a code. Handlers tell them apart by type, then read
 * needRegister, isInfoError(), isToIgnore() or dataToRefresh. The members are const, so a shared
 * error can't change after it was made.
 */
#pragma once
// The errors that only this game's server reports.

#include "framework/server/ServerError.h"

namespace QV::Server {
using Corvane::Core::ServerError;

// The values are the server's numbers and must match it. A new one also needs a case in
// gameErrorOf.
enum class DatabaseErrorCodes {
  LoginFailed = 1000,
  PlayerDataNotExist = 4000,
  TeamCodeNotFound = 4091,
  CantJoinSameTeam = 4092,
  DifferentVersion = 4093,
  friendlistFullMy = 4190,
  friendlistFullOther = 4191,
  friendlistNoRequest = 4192,
  friendlistChanged = 4193,
  friendlistCrossRequest = 4194,
  friendlistAlreadyFriend = 4195,
  OfferNothingToAdd = 4207,
  PlayerInBattle = 4310,
  ClanLocked = 4499,
  AlreadyInClan = 4500,
  ClanEmblemWrongBg = 4501,
  ClanEmblemFrongFg = 4502,
  ClanWrongFlag = 4503,
  ClanNotIn = 4504,
  ClanWrongId = 4505,
  ClanNoPermission = 4506,
  ClanNotExist = 4507,
  ClanAutojoinOff = 4508,
  ClanAutojoinLimited = 4509,
  ClanIsFull = 4510,
  ClanLeaderCanNotLeave = 4511,
  ClanAlreadyDone = 4512,
  ClanWrongRank = 4513,
  ClanTooManyRank = 4514,
  ClanTooManyRequest = 4515,
  ClanRequestAgain = 4516,
  ClanRequestNotExist = 4517,
  ClanRequestAccepted = 4518,
  ClanRequestDeclined = 4519,
};

// The request is sent again after a moment, without asking the player.
struct AutoRetryError : ServerError {
  explicit AutoRetryError(std::string text) : ServerError(std::move(text), true) {}
};

// The server refuses the player's login, or has no data of this player.
struct FatalServerError : ServerError {
  FatalServerError(std::string text, bool registerAgain) : ServerError(std::move(text)), needRegister(registerAgain) {}
  const bool needRegister;
};

// Carries a heading and the code besides the text. isToIgnore() begins here and not in
// ServerError, so a handler needs this type to ask for it.
struct InfoServerError : ServerError {
  InfoServerError(std::string heading, std::string text, int number)
      : ServerError(std::move(text)), title(std::move(heading)), code(number) {}
  bool isInfoError() const override { return true; }
  virtual bool isToIgnore() const { return false; }
  // Code 4091 gives a text that starts with "#SERVER_ERROR# 4091: ".
  std::string ToString() const { return "#SERVER_ERROR# " + std::to_string(code) + ": " + error; }
  const std::string title;
  const int code;
};
// Still answers true to isInfoError(), so ask isToIgnore() before showing an info error.
struct SilentServerError : InfoServerError {
  using InfoServerError::InfoServerError;
  bool isToIgnore() const override { return true; }
};

// isInfo is chosen for each error, while InfoServerError fixes it to true.
struct ClanServerError : ServerError {
  enum class DataRefresh { Full, ClanData, ClanRequest };
  ClanServerError(std::string text, bool isInfo, DataRefresh refresh)
      : ServerError(std::move(text)), dataToRefresh(refresh), m_IsInfo(isInfo) {}
  bool isInfoError() const override { return m_IsInfo; }
  const DataRefresh dataToRefresh;

 private:
  const bool m_IsInfo;
};
// Refused joins count as info and reload everything.
struct ClanJoinFail : ClanServerError {
  explicit ClanJoinFail(std::string text) : ClanServerError(std::move(text), true, DataRefresh::Full) {}
};
struct ClanNotExistError : ClanServerError {
  using ClanServerError::ClanServerError;
};

// None for a code that the game doesn't know.
std::shared_ptr<const ServerError> gameErrorOf(int code, const std::string& actionId);

}  // namespace QV::Server
