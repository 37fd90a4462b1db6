// The subscription and the piggy bank.
#include "framework/content/tables/ConstantTables.h"
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

// Only a full bank can run out: with pp below max it stays open, however late it is.
static bool isBankOver(const json& bank, int64_t now) {
  return numberAt(bank, "pp") >= numberAt(bank, "max") && numberAt(bank, "expire") < now;
}

// Whoever paid in time has what was in it, even if the payment is told of when the next bank has begun.
static void purchasePiggy(Call& call) {
  json &bank = call.player["shop"]["pb"], &former = call.player["server"]["formerBank"];
  const int64_t begun = begunAt(call);
  // The former bank counts if it wasn't over when the payment began; the present one is then left
  // as it is.
  const bool isFormer = former.is_object() && !isBankOver(former, begun);
  const json opened = isFormer ? former : bank;
  const int64_t points = numberAt(opened, "pp"), max = numberAt(opened, "max");
  if (points < numberAt(opened, "min")) throw Refusal{NOT_VALID, "the piggy bank can't be opened yet"};
  if (isBankOver(opened, begun)) throw Refusal{TOO_LATE, "the piggy bank has expired"};
  payPrice(call, opened["cost"]);
  for (json reward : opened["rewards"]) {
    int64_t amount = numberAt(reward, "amount");
    // Scales by how full the bank is, rounding down: amount 50 with 30 of 80 points gives 1500 /
    // 80 = 18. The lower bound turns a 0 from rounding into 1, the upper one keeps points beyond
    // max from paying more.
    reward["amount"] = std::clamp(amount * points / max, int64_t(amount > 0), amount);
    grant(call, reward);
  }
  // Clearing the former bank keeps it from being opened twice; a present one gives way to the next
  // level.
  if (isFormer) former = nullptr;
  else bank = piggyBank(numberAt(bank, "lvl") + 1, call.now);
  call.reply["piggyBank"] = bank;
}

static void refreshPiggy(Call& call) {
  json& bank = call.player["shop"]["pb"];
  if (isBankOver(bank, call.now)) {
    // Kept for a payment that began before the end but is told of later. The new bank has the same
    // level, since this one wasn't opened.
    call.player["server"]["formerBank"] = bank;
    bank = piggyBank(numberAt(bank, "lvl"), call.now);
  }
  call.reply["piggyBank"] = bank;
}

static void tellVip(Call& call) {
  fillXpPool(call);
  call.reply.update({{"vipData", call.player["vipData"]}, {"xpPool", call.player["xpPool"]}});
}

static void purchaseVip(Call& call) {
  const std::string& product = call.form("slot");
  if (product != textConstant("VipSubscriptionMonth") && product != textConstant("VipSubscriptionWeek"))
    throw Refusal{WRONG_PRODUCT, "no subscription is called " + product};
  payPrice(call, {{"c", 126}, {"a", 0}, {"d", product}});
  // Iterating gives nothing for null and the value itself for a single string, so the result is an
  // array in either case.
  json receipts = json::array();
  for (const json& former : call.player["server"]["vipReceipt"]) receipts.push_back(former);
  addOnce(receipts, call.form("purchaseReceipt"));
  call.player["server"]["vipReceipt"] = receipts;
  call.reply["rewards"] = json::array();
  tellVip(call);
}

static const Answers VIP_ANSWERS{
    {"purchasePiggy", purchasePiggy},
    {"refreshPiggy", refreshPiggy},
    {"piggyProcess", [](Call& call) { call.player["shop"]["pb"]["ac"] = -1; }},
    {"purchaseVip", purchaseVip},
    {"checkvip", tellVip},
};
