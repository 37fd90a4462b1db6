/*
 * Builds the requests about offers, the VIP state and crates, and the commands that report what
 * the shop has shown. A constructor passes the name of the server's call to its base and fills
 * postData; an action also names the type of its reply, while a command names none. The keys in
 * postData are the server's spelling, so one that looks inconsistent (crateIndex, slot, slotId)
 * can't be changed here alone.
 */
#pragma once
// Requests around the shop and the crates that aren't purchases; purchases are in PurchaseRequests.h.

#include <cmath>

#include "game/requests/Rewards.h"

namespace QV::Server {

struct OfferResult : DatabaseResultObject {
  JsonPart offer;
  REPLY(DatabaseResultObject, offer)
};
struct StartSpecialOfferAction : ServerActionOf<OfferResult> {
  explicit StartSpecialOfferAction(const std::string& offerId, const std::string& variantId = "",
                                   const std::string& triggerData = "")
      : ServerActionOf("triggerOffer") {
    // Both optional fields are left out when there is nothing to say, instead of being sent empty.
    postData.set("offerId", offerId).setIf(!isBlank(variantId), "variantId", variantId);
    postData.setIf(!triggerData.empty(), "triggerData", triggerData);
  }
};

struct CheckResult : DatabaseResultObject {
  JsonPart vipData, xpPool;
  REPLY(DatabaseResultObject, vipData, xpPool)
};
struct CheckVipAction : ServerActionOf<CheckResult> {
  CheckVipAction() : ServerActionOf("checkvip") {}
};

struct CratesAndRewards : RewardResponseObject {
  JsonPart slots;
  REPLY(RewardResponseObject, slots)
};
struct OpenCrateAction : ServerActionWithRewardResponse<CratesAndRewards> {
  explicit OpenCrateAction(int crateIndex) : ServerActionWithRewardResponse("openCrate") {
    postData.set("crateIndex", crateIndex);
  }
  // The gold that it costs to open a crate so many minutes earlier. Client and server both compute it, and must agree.
  static int GenUnlockCost(int minutes, float goldCoefficient, float goldExpCoefficient) {
    // The price per minute itself depends on the minutes, so with a positive exponent long waits
    // cost more than in proportion. With coefficient 0.25 and exponent 0.5, 4 minutes cost 2 *
    // 0.25 * 4 = 2 gold, and 9 minutes 3 * 0.25 * 9 = 6.75, rounded up to 7. Keep the float
    // arithmetic and its order: another precision can lift a result just over a whole number, and
    // ceil makes that one gold more.
    return int(std::ceil(std::pow(float(minutes), goldExpCoefficient) * goldCoefficient * float(minutes)));
  }
  // Call it before the action is sent, with the gold that GenUnlockCost gives for the same
  // minutes.
  void Spend(int gold, int minutes) { postData.set("gold", gold).set("time", minutes); }  // opens the crate early
};
struct UnlockingResponse : DatabaseResultObject {
  JsonPart crateSlot;
  REPLY(DatabaseResultObject, crateSlot)
};
struct StartUnlockingCrateAction : DataChangeServerAction<UnlockingResponse> {
  StartUnlockingCrateAction(int crateIndex, bool vipQueue) : DataChangeServerAction("startUnlockingCrate") {
    postData.set("crateIndex", crateIndex).set("vipqueue", vipQueue);
  }
};
struct ClaimFreeRewardCrate : ServerActionWithRewardResponse<RewardResponseObject> {
  ClaimFreeRewardCrate() : ServerActionWithRewardResponse("claimfreecrate") {}
};

// ---- Commands

struct PiggyProcessedCommand : ServerCommand {
  PiggyProcessedCommand() : ServerCommand("piggyProcess") { postData.set("code", -1); }
};
struct ShopItemShownCommand : ServerCommand {
  static ShopItemShownCommand CreateForSpecialOffer(const std::string& offerId, int64_t expire) {
    return {"offerShown", TextMap().set("offerId", offerId).set("expire", expire)};
  }
  static ShopItemShownCommand CreateForDailyDeals() { return {"dailyDealsShown", {}}; }
  static ShopItemShownCommand CreateForCrate(const std::string& crateId, int64_t showTime) {
    return {"shopCrateShown", TextMap().set("slotId", crateId).set("show", showTime)};
  }
  static ShopItemShownCommand CreateForCurrency(const std::string& currencyId, int64_t showTime) {
    return {"shopCurrencyShown", TextMap().set("slotId", currencyId).set("show", showTime)};
  }
  static ShopItemShownCommand CreateForStoreSheet(const std::string& product, int64_t showTime) {
    return {"storeSheetShown", TextMap().set("product", product).set("show", showTime)};
  }
  static ShopItemShownCommand CreateForLegendaryPass() { return {"legendaryPassShown", {}}; }

 private:
  // Private, so that a command's name and its fields are paired only by the functions above. It
  // can't be explicit, because they return braced lists.
  ShopItemShownCommand(const char* id, TextMap fields) : ServerCommand(id) { postData = std::move(fields); }
};
struct CrateReduceUnlockingCommand : ServerCommand {
  explicit CrateReduceUnlockingCommand(int slot) : ServerCommand("crateshortenunlocking") {
    postData.set("slot", slot);
  }
};
struct CrateReminderIgnoreCommand : ServerCommand {
  explicit CrateReminderIgnoreCommand(int64_t until) : ServerCommand("crateignorereminder") {
    postData.set("until", until);
  }
};

}  // namespace QV::Server
