/*
 * Gathers in one string what a purchase does, whether it calls a service directly or sends an
 * event over the bus. So a test sees the order across both ways, and since() returns the notes and
 * empties them. Methods that return a value, since() aside, give fixed answers and leave no note.
 */
#pragma once
#include "framework/modules/Project.h"
#include "game/requests/PurchaseServices.h"

// For tests: stand-ins for the services that a purchase changes. They note in order what they are told.
namespace QV::Server {

struct Services : engine::Referable, IPurchaseServices {
  // Taken from the current project, which must therefore be started before a Services is made.
  EventAggregator& bus = Project::current().container().get<EventAggregator>();
  std::string heard;
  void note(const std::string& what) { heard += what + " "; }
  std::string since() { return std::exchange(heard, ""); }

  Services() {
    bus.GetEvent<PurchaseCompletedForGui>().Subscribe(
        [this](auto& event) { note("completed " + std::to_string(event.rewards.size())); });
    // The word "paid" is added only if the event has iapData.
    bus.GetEvent<PurchaseAnalyticEvent>().Subscribe(
        [this](auto& event) { note("report " + event.category + " " + event.item + (event.iapData ? " paid" : "")); });
    bus.GetEvent<LootboxOpenedEvent>().Subscribe([this](auto& event) { note("opened " + event.lootboxId); });
    bus.GetEvent<ShopUpdated>().Subscribe([this](auto&) { note("shop"); });
    bus.GetEvent<VipChangedEvent>().Subscribe([this](auto&) { note("vip"); });
  }
  EventAggregator& events() override { return bus; }
  void AddReward(const RewardDataRaw& reward, bool locally) override {
    // Tells a reward that was given locally from one that wasn't.
    note((locally ? "local " : "reward ") + nameOf(reward.type));
  }
  int32_t GetCurrency(Currency) override { return 0; }
  void SetNoAdsPurchased() override { note("no ads"); }
  void SaveSpend(const JsonPart&) override { note("spend"); }
  void FirstPurchaseDone() override { note("first"); }
  int takeMenuSeconds() override { return 9; }
  // The slot's name is part of the answer, so a test can recognise it later: "CrateWood" gives
  // "crate-of-CrateWood".
  std::string crateOfRow(const std::string& slot) override { return "crate-of-" + slot; }
  RewardDataRaw CurrencyRowToReward(const std::string&) override { return {RewardType::Currency, 40, 0, 0, "Gold"}; }
  void purchaseCrateLocally(const std::string& slot) override { note("count " + slot); }
  void purchaseCurrencyLocally(const std::string& slot) override { note("count " + slot); }
  // Notes whether the section was there at all, not what it held.
  void UpdateCrateData(const JsonPart& section) override { note(section ? "crates" : "no crates"); }
  void UpdateCurrencyData(const JsonPart& section) override { note(section ? "currencies" : "no currencies"); }
  void UpdateDealData(const JsonPart&) override { note("deals"); }
  void SetWeaponPurchased(const std::string& hero, const std::string& weapon) override { note(hero + "-" + weapon); }
  RewardDataRaw claimFreeTier(int) override { return {RewardType::Lootbox, 1, 0, 0, "free-crate"}; }
  void replaceFreeTier(int tier, const RewardDataRaw&) override { note("tier " + std::to_string(tier)); }
};

}  // namespace QV::Server
