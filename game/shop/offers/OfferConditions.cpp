/*
 * Turns the JSON texts of an offer's triggers and restrictions into lists of ready checks.
 * CreateFromConfigs looks up each word in a constant table that gives the shape its value must
 * have and the function that judges it. Since fits tests the shape at load time, those functions
 * read the value without testing it again. Later IsPassed or IsNotAllowed bundles its arguments
 * into an Asked or a Wanted and calls the function. No state is kept here between calls: counts
 * and times come from the occasion.
 */
#include "game/shop/offers/OfferConditions.h"

#include "engine/core/Log.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/shop/ShopManager.h"
#include "tools/json/json.h"

namespace QV::Meta {
using json = nlohmann::ordered_json;  // ordered, as the first trigger that fires sets the offer's trigger data
using Game::GameResultEvent, Game::FinishBattleEvent;
using VariantType = OfferVariantData::VariantType;

static constexpr double DAY = 86400, HOUR = 3600;

// The kind of value that a word has: {"rankup": 3}, {"lvlup": [5, 5]}, {"together": "StarterPack"}.
enum class Value { Any, Number, Numbers, Range, Text, Texts };
// Integers must be written as such: 3.0 is parsed as a floating-point number and doesn't fit.
static bool fits(const json& value, Value wanted) {
  // is_array is needed because iterating over a plain JSON number visits the number itself, so a
  // bare 5 would pass as a list.
  const auto isListOf = [&](auto isOne) { return value.is_array() && std::ranges::all_of(value, isOne); };
  const auto isNumber = [](const json& one) { return one.is_number_integer(); };
  switch (wanted) {
    case Value::Any: return true;
    case Value::Number: return isNumber(value);
    // heroBattles reads the last element, so an empty list must be refused here.
    case Value::Numbers: return isListOf(isNumber) && !value.empty();
    case Value::Range: return isListOf(isNumber) && value.size() == 2;
    case Value::Text: return value.is_string();
    case Value::Texts: return isListOf([](const json& one) { return one.is_string(); });
  }
  return false;
}
static json objectIn(const std::string& text) {
  // With exceptions switched off, broken text yields a discarded value, which is no object. It
  // then counts as an empty table: no words, and no log entry.
  json found = json::parse(text, nullptr, false);
  return found.is_object() ? found : json::object();
}

// ---- Triggers

namespace {
// What a trigger's check can look at. `value` is the trigger's value in the table.
struct Asked {
  // Lives for a single check and holds references only. `variant` may be null, and `data` is the
  // caller's string, which a check may fill even if it then returns false.
  const json& value;
  const OfferVariantData* variant;
  const OfferOccasion& at;
  std::string& data;

  // Null if something else happened. The checks see every kind of event, so each asks for its own
  // before it reads details.
  template <class Event> const Event* event() const { return dynamic_cast<const Event*>(&at.event); }
  // For events that arrive wrapped in Heard; event<Event>() wouldn't find them, as they don't
  // derive from TriggerEventBase.
  template <class Event> const Event* heard() const {
    const auto* wrapped = event<Heard<Event>>();
    return wrapped ? &wrapped->event : nullptr;
  }
  // Also covers a missing variant, so a check may follow `variant` once this has returned true.
  bool isFor(VariantType type) const { return variant && variant->variantType == type; }
  int64_t number() const { return value.get<int64_t>(); }
  bool has(const json& wanted) const { return std::ranges::find(value, wanted) != value.end(); }
};
struct TriggerWord {
  const char* key;
  Value value;
  // A plain function pointer, so the table can be constexpr; lambdas in it can't capture anything.
  bool (*isPassed)(const Asked&);
};
}  // namespace

// The player looks at a hero whom he has found, but not activated; at most once in so many days.
static bool heroDetailShown(const Asked& a) {
  const auto* shown = a.event<Events::HeroDetailConcreteShown>();
  if (!shown) return false;
  // The name serves twice: as the data for the server, and as the key under which the last time is
  // looked up.
  a.data = "notActiveShown";
  // The stored text is read as seconds. With a value of 2 and a last time of 1000000, the trigger
  // stays silent up to and including 1172800. Without an entry there is nothing to wait for.
  const auto last = a.at.offers.triggerData.find(a.data);
  const bool isTooSoon =
      last != a.at.offers.triggerData.end() && std::atof(last->second.c_str()) + double(a.number()) * DAY >= a.at.now;
  return !isTooSoon && a.isFor(VariantType::Hero) && shown->forHero->isFound() && shown->forHero->level() < 1;
}

// If a.number() is 5: true after battles in which the offer's hero kills the player for the 5th, 10th, 15th time.
static bool killedBy(const Asked& a) {
  const auto* result = a.event<GameResultEvent>();
  // A number below 1 is refused here, before the divisions at the end.
  if (!result || !a.isFor(VariantType::Hero) || a.number() < 1) return false;
  const auto& all = a.at.player.battleAnalytics().killedByHeroCount;
  const auto ever = all.find(a.variant->variant);
  if (ever == all.end()) return false;
  int now = 0;
  for (const auto& [hero, count] : result->dataHolder->killedBy()) now += hero == a.variant->variant ? count : 0;
  // Compares whole multiples before and after this battle, taking the total to include it already.
  // For 5, a total of 11 with 2 new kills gives 2 > 1 and passes; 9 with 2 new ones gives 1 > 1
  // and doesn't. So a battle that jumps over the exact multiple still counts.
  return ever->second / a.number() > (ever->second - now) / a.number();
}

// [1, 4, 10]: after the first battle with the hero, after four more, after ten more, and then after every ten.
static bool heroBattles(const Asked& a) {
  const auto* finished = a.event<FinishBattleEvent>();
  if (!finished || !a.variant || finished->dataHolder->startedGame()->isTutorial()) return false;
  const std::string& id = finished->dataHolder->heroId();
  // A weapon's variant is the hero's id, a hyphen and the weapon. The hyphen in the comparison
  // keeps out heroes whose longer id merely begins the same way.
  const bool isHis = a.isFor(VariantType::Hero)
                         ? a.variant->variant == id
                         : a.isFor(VariantType::HeroWeapon) && a.variant->variant.starts_with(id + "-");
  const PlayerLegend* hero = a.at.heroes.GetPlayerLegend(id);
  if (!isHis || !hero) return false;
  int64_t left = hero->raw().weapons.GetTotalBattles();
  // Takes off one interval after another. With [1, 4, 10], a total of 5 leaves 4 after the first
  // step and matches the second; 15 leaves 14, then 10, and matches the third.
  for (const json& interval : a.value) {
    if (left == interval) return true;
    left -= interval.get<int64_t>();
  }
  const int64_t last = a.value.back().get<int64_t>();
  // Beyond the list the last interval repeats: 25 battles leave 10 after all three steps, and 10 %
  // 10 is 0. The test for at least 1 drops totals that fall short of the list's sum, and last > 0
  // prevents a division by zero.
  return left >= 1 && last > 0 && left % last == 0;
}

// Each listed pack was offered to the player, and has ended without a purchase.
static bool expired(const Asked& a) {
  // One listed pack that was never offered, was bought or is still active holds the trigger back.
  return a.event<Events::PlayerDataGetDone>() && std::ranges::all_of(a.value, [&](const json& id) {
           const OfferHistoryRaw& history = a.at.offers.historyOf(id.get<std::string>());
           return history.offeredTimes > 0 && history.purchasedOne == 0 && !a.at.offers.GetOffer(id.get<std::string>());
         });
}

static bool hasRisen(const Asked& a) {
  a.data = std::to_string(a.number());
  const auto* result = a.event<GameResultEvent>();
  if (!result) return false;
  const Server::BattleEndTrophyData trophies = result->dataHolder->trophies();
  // The new rank must be exactly the number: a rise from 1 straight to 3 doesn't pass for 2.
  return trophies.rankNew > trophies.rankLast && trophies.rankNew == a.number();
}

// The player's balance has just fallen to the limit that the table has for this currency, or below it.
static bool currencyLess(const Asked& a) {
  const auto* spent = a.heard<Events::CurrencySpended>();
  // The list holds one limit per currency, at the position innerIndex. The cast turns a negative
  // index into a huge one, so the size test refuses it too.
  if (!spent || !a.isFor(VariantType::Currency) || size_t(a.variant->innerIndex) >= a.value.size()) return false;
  const int64_t limit = a.value[size_t(a.variant->innerIndex)].get<int64_t>();
  // Passes only on the payment that crosses the limit. With a limit of 100, going from 150 to 100
  // passes, but from 100 to 80 doesn't.
  return spent->newAmount <= limit && limit < spent->oldAmount;
}

static bool isAfterPurchase(const Asked& a) {
  const auto* made = a.heard<Events::PurchaseAnalyticEvent>();
  if (!made) return false;
  const std::string what = made->category + "+" + made->item;
  // The table may give one "category+item" text or a list of them.
  return a.value.is_string() ? a.value == what : a.has(what);
}

// No event starts offers with the trigger "always": OffersManager itself puts them on sale.
static bool isStartedByNothing(const Asked&) { return false; }

// Each check relies on the shape beside it: Range guarantees value[0] and value[1], Number makes
// number() valid. Change the two together. The order of these rows has no effect, since
// CreateFromConfigs follows the order in the JSON.
static constexpr TriggerWord TRIGGERS[] = {
    {"heroLevelUp", Value::Numbers,
     [](const Asked& a) {
       const auto* up = a.event<Events::HeroLevelUp>();
       // The list names exact levels: [5, 10] passes at 5 and at 10, not between them.
       return up && a.has(up->hero->level());
     }},
    {"notEnough", Value::Any,
     [](const Asked& a) { return a.isFor(VariantType::Currency) && a.heard<Events::NotEnoughCurrency>(); }},
    {"heroUnlocked", Value::Any,
     [](const Asked& a) {
       const auto* found = a.event<Events::UnlockSkin>();
       return found && found->isLegend && a.isFor(VariantType::Hero) &&
              found->legendDefinitionName == a.variant->variant;
     }},
    {"expired", Value::Texts, expired},
    {"currencyLess", Value::Numbers, currencyLess},
    {"timerange", Value::Range,
     [](const Asked& a) {
       // Both ends are excluded. The time alone starts nothing: it is looked at when a battle's
       // result or a session's start comes in.
       return a.value[0].get<double>() < a.at.now && a.at.now < a.value[1].get<double>() &&
              (a.event<GameResultEvent>() || a.event<Events::SessionStarted>());
     }},
    {"notActiveShown", Value::Number, heroDetailShown},
    {"chain", Value::Any, isAfterPurchase},
    {"always", Value::Any, isStartedByNothing},
    {"lvlup", Value::Range,
     [](const Asked& a) {
       const auto* up = a.heard<Events::LevelUp>();
       if (up) a.data = std::to_string(up->newLevel);
       // Both ends are included, so [5, 5] means level 5 alone.
       return up && a.value[0] <= up->newLevel && up->newLevel <= a.value[1];
     }},
    {"playedBattles", Value::Number,
     [](const Asked& a) {
       const auto* result = a.event<GameResultEvent>();
       // A minimum, not an exact count, so it passes again after every later battle; a restriction
       // such as "lifetime" can stop the repeats.
       return result && !result->dataHolder->startedGame()->isTutorial() &&
              a.at.player.battleAnalytics().GetTotalPlayedBattles() >= a.number();
     }},
    {"together", Value::Text,
     [](const Asked& a) {
       const auto* other = a.event<OfferTriggered>();
       return other && a.value == other->fullId;
     }},
    {"nemesis", Value::Number, killedBy},
    {"rankup", Value::Number, hasRisen},
    {"loginDay", Value::Number,
     [](const Asked& a) {
       const auto* started = a.event<Events::SessionStarted>();
       // Measured with the time in the event, not with at.now. A value of 1 needs more than 86400
       // seconds since the installation.
       return started && double(started->serverTime - a.at.player.installTimestamp()) > double(a.number()) * DAY;
     }},
    {"heroBattles", Value::Numbers, heroBattles}};

std::vector<SpecialOfferTrigger> SpecialOfferTrigger::CreateFromConfigs(const std::string& triggerJson) {
  std::vector<SpecialOfferTrigger> all;
  const json words = objectIn(triggerJson);
  for (const auto& [key, value] : words.items()) {
    // Added before the word is checked, so a rejected word still takes a place in the list, with
    // its text but without a check.
    SpecialOfferTrigger& trigger = all.emplace_back();
    trigger.m_Text = "Trigger of type " + key + " with data " + value.dump();
    // The string_view makes the search compare characters; two char pointers would be compared by
    // address.
    const auto* word = std::ranges::find(TRIGGERS, std::string_view(key), &TriggerWord::key);
    if (word == std::end(TRIGGERS)) engine::logError("#TRIGGER# NOT IMPLEMENTED TRIGGER " + key);
    else if (!fits(value, word->value))
      engine::logError("#TRIGGER# " + key + " failed parse value " + value.dump() + " (type " + value.type_name() +
                       ")");
    else
      trigger.m_Check = [word, value](const OfferVariantData* variant, const OfferOccasion& at, std::string& data) {
        // `value` is the lambda's own copy, as `words` is gone once CreateFromConfigs returns.
        // `word` may stay a pointer, because the table is static.
        return word->isPassed({value, variant, at, data});
      };
  }
  return all;
}
bool SpecialOfferTrigger::IsPassed(const OfferVariantData* variant, const OfferOccasion& at,
                                   std::string& triggerData) const {
  // Clears what an earlier trigger may have left in the string, since many checks never write to
  // it.
  triggerData.clear();
  return m_Check && m_Check(variant, at, triggerData);
}

// ---- Restrictions

namespace {
struct Wanted {
  int64_t limit;
  const OfferVariantData* variant;
  const OfferOccasion& at;
  const std::string& packId;

  // The history is looked up by pack and variant together, so "purchaseCount", "lifetime" and
  // "delay" judge that combination and not the whole pack.
  const OfferHistoryRaw& history() const {
    return at.offers.historyOf(OfferPackDataRaw::GenerateFullId(packId, variant ? variant->sentVariant() : ""));
  }
  template <class Counts> bool areRunning(Counts counts) const {
    int64_t running = 0;
    // Offers still waiting for the server's answer count as well; otherwise several begun in quick
    // succession could exceed the limit.
    for (const auto* packs : {&at.offers.activeOffers, &at.starting})
      running += std::ranges::count_if(*packs, [&](auto& pack) { return pack.isRunning(at.now) && counts(pack); });
    // The limit is the number that may run at once: with 1, a single running offer already forbids
    // the next.
    return running >= limit;
  }
  bool hasSpent(double days) const {
    const double since = at.now - days * DAY;
    // Zero days means all payments ever made. The limit is in dollars and reaching it is enough:
    // at exactly 20, "spendMax": 20 forbids the offer and "spendMin": 20 no longer does.
    return at.shop.record().GetEstimateSpendFrom(days > 0 ? int64_t(since) : INT64_MIN) >= double(limit);
  }
};
struct RestrictionWord {
  const char* key;
  Value value;
  // True forbids the offer, the reverse of a trigger's check.
  bool (*isNotAllowed)(const Wanted&);
};
}  // namespace

// Whether an offer would be useless. For a hero: the player has him, or can activate him now. For a weapon: the player
// has it, or lacks its hero.
static bool isUseless(const Wanted& w) {
  if (!w.variant || w.variant->variantType == VariantType::Currency) return false;
  // "knight-sword" gives "knight", and the last line of this function cuts "sword" from behind the
  // hyphen. Without a hyphen the whole text is the id.
  const std::string id = w.variant->variant.substr(0, w.variant->variant.find('-'));
  const PlayerLegend* hero = w.at.heroes.GetPlayerLegend(id);
  // A hero that LegendsManager doesn't know makes the offer useless too.
  if (!hero) return true;
  if (w.variant->variantType == VariantType::Hero) return hero->IsActiveOrReadyToActivate();
  return !hero->isOwned() || hero->IsWeaopnOwned(w.variant->variant.substr(id.size() + 1));
}

// Packs of one type share what stands before the first hyphen: HeroBundle-Summer, HeroBundle-Winter.
static bool isTypeRunning(const Wanted& w) {
  // Keeps the hyphen: HeroBundle-Summer gives "HeroBundle-", from min(10, 16) + 1 = 11 characters.
  // For a name without one, such as StarterPack, min picks the last position, so the whole name is
  // used.
  const std::string type = w.packId.substr(0, std::min(w.packId.find('-'), w.packId.size() - 1) + 1);
  return w.areRunning([&](const OfferPackDataRaw& pack) { return pack.packId.starts_with(type); });
}

// The limits are read as "not any more from here on": "lifetime": 1 forbids an offer that was made
// once. "delay": 48 forbids it up to and including 172800 seconds after its last end. "rarity"
// needs an exact match and forbids an offer without a variant.
static constexpr RestrictionWord RESTRICTIONS[] = {
    {"purchaseCount", Value::Number, [](const Wanted& w) { return w.history().purchasedAll >= w.limit; }},
    {"lifetime", Value::Number, [](const Wanted& w) { return w.history().offeredTimes >= w.limit; }},
    {"delay", Value::Number,  // hours
     [](const Wanted& w) { return w.at.now <= double(w.limit) * HOUR + double(w.history().lastDoneTimestamp); }},
    {"spendMax", Value::Number, [](const Wanted& w) { return w.hasSpent(0); }},
    {"spendMin", Value::Number, [](const Wanted& w) { return !w.hasSpent(0); }},
    {"spendMax30", Value::Number, [](const Wanted& w) { return w.hasSpent(30); }},
    {"spendMin30", Value::Number, [](const Wanted& w) { return !w.hasSpent(30); }},
    {"accountAge", Value::Number,  // days
     [](const Wanted& w) { return w.at.now - double(w.at.player.installTimestamp()) > double(w.limit) * DAY; }},
    {"minimalPlayerLevel", Value::Number, [](const Wanted& w) { return w.at.player.playerLevel() < w.limit; }},
    {"rarity", Value::Number, [](const Wanted& w) { return !w.variant || w.variant->rarity != w.limit; }},
    {"scavenger", Value::Any, [](const Wanted& w) { return !w.at.haveScavengerHunt; }},
    {"concurrentOffers", Value::Number,
     [](const Wanted& w) { return w.areRunning([](const OfferPackDataRaw&) { return true; }); }},
    {"sameType", Value::Number, isTypeRunning},
    {"sameOffers", Value::Number,
     [](const Wanted& w) {
       // Compares the pack alone, so running offers of one pack count together whatever their
       // variants.
       return w.areRunning([&](const OfferPackDataRaw& pack) { return pack.packId == w.packId; });
     }},
    {"notOwned", Value::Any, isUseless}};

// The pack `other` runs, or has ended less than so many hours ago.
static bool isOtherTooNear(const OfferOccasion& at, const std::string& other, int64_t hours) {
  // May be null, if the other pack isn't active; the end time in its history is then what decides.
  const OfferPackDataRaw* running = at.offers.GetOffer(other);
  return at.now <= double(hours) * HOUR + double(at.offers.historyOf(other).lastDoneTimestamp) ||
         (running && running->isRunning(at.now));
}

std::vector<SpecialOfferRestriction> SpecialOfferRestriction::CreateFromConfigs(const std::string& restrictionJson) {
  std::vector<SpecialOfferRestriction> all;
  const auto refuse = [](const std::string& key, const json& value) {
    engine::logError("#RESTRICTION# failed parse value " + value.dump() + " (type " + value.type_name() + ") for " +
                     key);
  };
  const json words = objectIn(restrictionJson);
  for (const auto& [key, value] : words.items()) {
    // Handled apart from the table, because this one word gives a restriction for each pair: the
    // example yields two.
    if (key == "otherDelay") {  // ["StarterPack", 12, "HeroBundle", 6]: hours to wait after each of these packs
      // An odd element at the end has no partner and is left unread.
      for (size_t i = 0; i + 1 < value.size(); i += 2) {
        // is_array comes first, as indexing by position is valid only for a list. A bad pair ends
        // the loop, but pairs before it stay in force.
        if (!value.is_array() || !value[i].is_string() || !value[i + 1].is_number_integer()) {
          refuse(key, value);
          break;
        }
        all.emplace_back().m_Text = "Restrition of type " + key;
        all.back().m_Check = [other = value[i].get<std::string>(), hours = value[i + 1].get<int64_t>()](
                                 auto*, const OfferOccasion& at, auto&) { return isOtherTooNear(at, other, hours); };
      }
      continue;
    }
    const auto* word = std::ranges::find(RESTRICTIONS, std::string_view(key), &RestrictionWord::key);
    // Unlike a trigger, a rejected word leaves no entry in the list, so it forbids nothing.
    if (word == std::end(RESTRICTIONS)) engine::logError("#RESTRICTION# NOT IMPLEMENTED RESTRICTION " + key);
    else if (!fits(value, word->value)) refuse(key, value);
    else {
      all.emplace_back().m_Text = "Restrition of type " + key;
      // Words that take any value may come without an integer; they get 0 and don't read it.
      all.back().m_Check = [word, limit = value.is_number_integer() ? value.get<int64_t>() : 0](
                               const OfferVariantData* variant, const OfferOccasion& at, const std::string& packId) {
        return word->isNotAllowed({limit, variant, at, packId});
      };
    }
  }
  return all;
}
bool SpecialOfferRestriction::IsNotAllowed(const OfferVariantData* variant, const OfferOccasion& at,
                                           const std::string& packId) const {
  return m_Check && m_Check(variant, at, packId);
}

}  // namespace QV::Meta
