// The subscription and the piggy bank.
#include "framework/content/tables/ConstantTables.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"

static bool isBankOver(const json& bank, int64_t now) {
  return numberAt(bank, "pp") >= numberAt(bank, "max") && numberAt(bank, "expire") < now;
}

static bool canBeOpened(const json& bank) {
  return bank.contains("cost") && numberAt(bank, "pp") >= numberAt(bank, "min");
}

// A player who paid gets what was in the piggy bank, however late the store or his program tells of it. By then the
// next bank may have begun. If he began to pay before that, or if the next bank can't be opened yet, he has paid for
// the former one.
static void purchasePiggy(Call& call) {
  json &bank = call.player["shop"]["pb"], &former = call.player["server"]["formerBank"];
  const bool isPaid = paidAt(call) > 0,
             isFormer = isPaid && former.is_object() && (begunAt(call) < numberAt(bank, "from") || !canBeOpened(bank));
  const json opened = isFormer ? former : bank;
  const int64_t points = numberAt(opened, "pp"), max = numberAt(opened, "max");
  if (!canBeOpened(opened)) throw Refusal{TOO_LATE, "the piggy bank can't be opened yet"};
  if (!isPaid && isBankOver(opened, call.now)) throw Refusal{TOO_LATE, "the piggy bank has expired"};
  payPrice(call, opened["cost"]);
  for (json reward : opened["rewards"]) {
    int64_t amount = numberAt(reward, "amount");
    reward["amount"] = std::clamp(amount * points / max, int64_t(amount > 0), amount);
    grant(call, reward);
  }
  if (isFormer) former = nullptr;
  else bank = piggyBank(numberAt(bank, "lvl") + 1, call.now);
  call.reply["piggyBank"] = bank;
}

static void refreshPiggy(Call& call) {
  json& bank = call.player["shop"]["pb"];
  if (isBankOver(bank, call.now)) {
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
  const std::string& receipt = call.form("purchaseReceipt");
  call.reply["rewards"] = json::array();
  // The game asks by itself for VIP that was paid in the phone's store. Where several players share a phone, the store
  // takes them for one user: so VIP stays with the player who had it first.
  const std::string owner = call.database.value("SELECT player FROM usedReceipts WHERE receipt = ?", {receipt});
  if (call.form("spec") == "silent" && !owner.empty() && owner != call.playerId) return;
  payPrice(call, {{"c", int(Currency::RealMoney)}, {"a", 0}, {"d", product}});
  json receipts = json::array();
  for (const json& former : call.player["server"]["vipReceipt"]) receipts.push_back(former);
  addOnce(receipts, receipt);
  call.player["server"]["vipReceipt"] = receipts;
  tellVip(call);
}

static const Answers VIP_ANSWERS{
    {"purchasePiggy", purchasePiggy},
    {"refreshPiggy", refreshPiggy},
    {"piggyProcess", [](Call& call) { call.player["shop"]["pb"]["ac"] = -1; }},
    {"purchaseVip", purchaseVip},
    {"checkvip", tellVip},
};
