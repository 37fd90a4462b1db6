/*
 * Turns calls into words in one string, so that a test can compare what was told, and in which
 * order, with a single text. Three methods leave no word: SetMessageResult, LoadJoinRequests and
 * setNextWarCheck.
 */
#pragma once
#include "engine/core/Object.h"
#include "game/requests/SocialServices.h"

// For tests: stands in for the inbox, friends and clans, and notes what they are told.
struct Features : engine::Component, QV::IInbox, QV::IFriends, QV::IClans {
  std::string heard;
  // Returns what was heard since the last call and empties it, so each check sees only its own
  // step.
  std::string since() { return std::exchange(heard, ""); }
  void GetAllMessages() override { heard += "reload "; }
  void DeleteMessage(const std::string& id) override { heard += "delete " + id + " "; }
  void SetMessageResult(const QV::Server::InboxDataRaw&, const Corvane::Core::JsonPart&) override {}
  void stopAsking() override { heard += "stop "; }
  void ForceRefreshFriends() override { heard += "friends? "; }
  void LoadFriends(const Corvane::Core::JsonPart& friends) override {
    // Compares the raw text, so only "[]" without a blank counts as an empty list.
    heard += friends.text == "[]" ? "no friends " : "friends ";
  }
  void LoadRequests(const Corvane::Core::JsonPart& requests) override {
    heard += requests.text == "[]" ? "no requests " : "requests ";
  }
  void PartyInviteReceived(const std::string&) override { heard += "party "; }
  void OnPlayerAcceptJoinCode(const std::string&) override { heard += "joined "; }
  void GetJoinRequests() override { heard += "requests? "; }
  void LoadJoinRequests(const Corvane::Core::JsonPart&) override {}
  void ForceRefreshClanData(bool canOutsideClan) override { heard += canOutsideClan ? "accepted " : "kicked "; }
  void MarkChanged(int balance) override { heard += "members " + std::to_string(balance) + " "; }
  void setNextWarCheck(int64_t) override {}
};
