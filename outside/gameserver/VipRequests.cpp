// The subscription and the piggy bank.
#include "framework/content/tables/ConstantTables.h"
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

static void purchasePiggy(Call& call) {
  json& bank = call.player["shop"]["pb"];
  int64_t points = numberAt(bank, "pp"), max = numberAt(bank, "max");
  if (points < numberAt(bank, "min")) throw Refusal{NOT_VALID, "the piggy bank can't be opened yet"};
  payPrice(call, bank["cost"]);
  for (json reward : bank["rewards"]) {
    int64_t amount = numberAt(reward, "amount");
    reward["amount"] = std::clamp(amount * points / max, int64_t(amount > 0), amount);
    grant(call, reward);
  }
  call.reply["piggyBank"] = bank = piggyBank(numberAt(bank, "lvl") + 1, call.now);
}

static void refreshPiggy(Call& call) {
  json& bank = call.player["shop"]["pb"];
  if (numberAt(bank, "pp") >= numberAt(bank, "max") && numberAt(bank, "expire") < call.now)
    bank = piggyBank(numberAt(bank, "lvl"), call.now);
  call.reply["piggyBank"] = bank;
}

static void tellVip(Call& call) {
  call.reply.update({{"vipData", call.player["vipData"]}, {"xpPool", call.player["xpPool"]}});
}

static void purchaseVip(Call& call) {
  const std::string& product = call.form("slot");
  int64_t length = product == textConstant("VipSubscriptionMonth")  ? 30 * DAY
                   : product == textConstant("VipSubscriptionWeek") ? WEEK
                                                                    : 0;
  if (length == 0) throw Refusal{WRONG_PRODUCT, "no subscription is called " + product};
  payPrice(call, {{"c", 126}, {"a", 0}, {"d", product}});
  call.player["vipData"]["subs"] = {{"expirationDate", call.now + length}, {"productId", product}, {"isTrial", false}};
  call.reply["rewards"] = json::array();
  tellVip(call);
}

static const Answers ANSWERS{
    {"purchasePiggy", purchasePiggy},
    {"refreshPiggy", refreshPiggy},
    {"piggyProcess", [](Call& call) { call.player["shop"]["pb"]["ac"] = -1; }},
    {"purchaseVip", purchaseVip},
    {"checkvip", tellVip},
};
