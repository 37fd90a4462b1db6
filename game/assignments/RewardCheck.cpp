/*
 * Checks the game's JSON content against its tables and enums, and collects what is wrong as
 * readable messages instead of stopping at the first mistake. Live files and sheets come in by
 * different methods, but both hand their JSON to check(), which walks it recursively and
 * recognises rewards and prices by their keys. Along the way it builds a place such as
 * "Offers.json: deals/0/r", and many rules depend on matching that place with a regex. Checks that
 * concern one file, such as the order of the trophy road, are chosen by the file's name.
 */
#include "game/assignments/RewardCheck.h"

#include <chrono>
#include <filesystem>
#include <regex>
#include <set>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "framework/presets/RankGroups.h"
#include "framework/texts/Languages.h"
#include "game/assignments/Achievements.h"
#include "game/assignments/AssignmentKinds.h"
#include "game/gear/match/GearQualities.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/LegendBase.h"
#include "game/liveevents/EventRecords.h"
#include "game/requests/RewardRecord.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/GameType.h"
#include "tools/json/json.h"

namespace QV::Meta {
namespace {
using nlohmann::json;
using Server::RewardDataRaw, Server::RewardType;

// One object serves a whole run: its methods add to the same list of mistakes, and the tables it
// refers to must outlive it.
class RewardCheck {
 public:
  explicit RewardCheck(ConfigurationsModule& tables) : m_Tables(tables) {}

  // The try covers the whole body: a missing key or a wrong type throws, becomes one mistake and
  // ends the checks of this file, while mistakes found before stay in the list. An absent file is
  // read as "", which doesn't parse and so is reported, too.
  void readLive(const std::string& file) try {
    const json content = json::parse(engine::Content::read(file).value_or(""));
    // The place starts as the file and its top key; check() appends a "/" and a key for each level
    // below. The patterns in this class rely on this form, so a change to it would silently turn
    // their rules off.
    for (const auto& [key, part] : content.items()) check(part, file + ": " + key);
    if (file.ends_with("/Assignments.json")) checkAssignments(content, file + ": ");
    if (file.ends_with("/Battle.json")) {
      for (const GameModesRow& mode : m_Tables.need<GameModes>().rows)
        if (!mode.RewardSheet.empty() && !content.at("sheets").contains(mode.RewardSheet))
          mistakes.push_back(file + ": sheets lacks " + mode.RewardSheet + ", the RewardSheet of " + mode.Name);
      // A crate here is a pair of its name and its chance. An empty pair throws at at(0), so the
      // lines after it can rely on the name.
      for (const json& crate : content.value("crates", json::array())) {
        checkKind({{"type", "Lootbox"}, {"param", crate.at(0)}}, file + ": crates");
        if (crate.size() != 2 || !crate[1].is_number_integer())
          mistakes.push_back(file + ": crates: " + crate[0].dump() + " needs its chance, such as 70");
      }
    }
    if (file.ends_with("/Events.json"))
      for (const auto& [event, rules] : content.items()) {
        const std::string place = file + ": " + event;
        // The names that come back are those of entries written as objects; takingTurns has
        // already reported the others.
        for (const std::string& hero : takingTurns(rules, "heroes", "hero", place)) checkHero(hero, place);
        // Themes have no table to be looked up in here, so the call is made for the mistakes it
        // reports, and its result is dropped.
        takingTurns(rules, "themes", "theme", place);
        for (const json& rule : rules.value("r", json::array())) checkRule(rule, place + "/r");
        if (event == "EventMode") checkEventMode(rules, place);
      }
    if (file.ends_with("/Letters.json")) checkLetters(content, file + ": ");
    if (file.ends_with("/Offers.json")) checkOffers(content, file + ": ");
    if (file.ends_with("/Season.json")) {
      // Effects are needed in two places: at the top of the file and in each season.
      checkEffects(content, file);
      if (takingTurns(content, "seasons", "locId", file).empty()) mistakes.push_back(file + ": there is no season");
      if (content.contains("ranks") && content["ranks"].at("base").size() != MAX_RANK)
        mistakes.push_back(file + ": ranks/base must have " + std::to_string(MAX_RANK) + " ranks: so many have badges");
      for (const json& season : content.at("seasons")) {
        checkHero(season.at("hero"), file);
        checkEffects(season, file);
      }
    }
  } catch (const json::exception& error) {
    mistakes.push_back(file + ": " + error.what());
  }
  void readSheet(const std::string& file) try {
    std::string error;
    // The :: reaches the free function, which this method's own name would otherwise hide.
    const Sheet sheet = ::readSheet(file, error).value_or(Sheet());
    // Cells with JSON are parsed without exceptions, so that one broken cell doesn't end the
    // checks of the sheet. Such a cell becomes a discarded value, which check() passes over;
    // checkGoods reports it if it should have been a price.
    for (const auto& row : sheet)
      for (const std::string& cell : row)
        if (cell.starts_with('{') || cell.starts_with('['))
          check(json::parse(cell, nullptr, false), file + ": " + row[0]);
    if (file.ends_with("/TrophyRoad.json")) checkOrder(sheet, file);
    checkGoods(sheet, file);
    if (file.ends_with("/ClanLevels.json"))
      for (const ClanLevelsRow& row : m_Tables.need<ClanLevels>().rows)
        if (row.RewardType != "members" && row.RewardType != "emblem-bg" && row.RewardType != "emblem-ico")
          mistakes.push_back(file + ": levels of a clan bring no " + row.RewardType);
    if (file.ends_with("/StringConstants.json"))
      for (const auto& row : sheet) {
        // The lines below read row[1], the constant's value.
        if (row.size() < 2) continue;
        if (row[0].find("Crate") != row[0].npos)  // the name of a crate, such as TrophyCrateId
          checkKind({{"type", "Lootbox"}, {"param", row[1]}}, file + ": " + row[0]);
        // Here the parse may throw: a broken list of offers is reported by the handler at the end
        // of this method.
        if (row[0] == "OfferPopuper")  // a new player's first offers
          for (const json& offer : json::parse(row[1]))
            if (const std::string pack = offer.at("p"); !m_Tables.need<OfferPacks>().GetRow(pack))
              mistakes.push_back(file + ": " + row[0] + ": OfferPacks.json has no pack " + pack);
      }
    // A sheet whose first column is RewardType describes what a crate or a capsule holds; for the
    // others the work ends here. The size is tested first, because an empty sheet has no sheet[0].
    if (sheet.size() <= HEADER || sheet[0].empty() || sheet[0][0] != "RewardType") return;
    for (size_t i = HEADER; i < sheet.size(); i++)  // what a crate or a capsule may hold
      if (sheet[i].size() > 1) checkKind({{"type", sheet[i][0]}, {"param", sheet[i][1]}}, file);
      else mistakes.push_back(file + ": line " + std::to_string(i + 1) + " has no param");
    // The tables know a sheet by its file name without folder and extension.
    checkChances(std::filesystem::path(file).stem(), file);
  } catch (const json::exception& error) {
    mistakes.push_back(file + ": " + error.what());
  }
  // The achievements are read just to see whether that succeeds, and then dropped. The handler
  // takes any std::exception, not only those of the JSON library.
  void readAchievements(const std::string& file) try {
    Achievements all;
    readJsonText(engine::Content::read(file).value_or(""), all);
  } catch (const std::exception& error) {
    mistakes.push_back(file + ": " + error.what());
  }
  // GetFormatedText puts the same prefix before text or textOfOne, so a key missing here would
  // leave an assignment without its sentence. A kind may have a null in either field, which is
  // skipped.
  void checkTexts() {
    const auto texts = Corvane::Core::LanguagesDefinitions::Language{.textFile = "English"}.loadTexts().value();
    for (const AssignmentKind& kind : AssignmentKind::all())
      for (const char* text : {kind.text, kind.textOfOne})
        if (text && !texts.contains("ID_Assignment_" + std::string(text)))
          mistakes.push_back("English.txt: ID_Assignment_" + std::string(text) + " is missing");
  }
  // Each entry names the file it is about; checkRewards moves the list out at the end.
  std::vector<std::string> mistakes;

 private:
  static constexpr size_t HEADER = 2;  // rows of a sheet with the names and types of its columns

  // Applies the general rules to one value and then to all that lies within it. Numbers are judged
  // by their place, objects by their keys. For an array, items() gives the index as the key, so
  // the first deal has the place "deals/0", which the patterns match with \d+.
  void check(const json& part, const std::string& place) {
    if (part.is_number() && part < 0 && !mayBeNegative(place))
      mistakes.push_back(place + ": " + part.dump() + " must be 0 or more");
    // The rule above lets 0 pass, so places where 0 does harm need this one.
    if (part == 0 && isLevelCost(place)) mistakes.push_back(place + ": 0 must be 1 or more, or nobody gets past it");
    if (!part.is_structured()) return;
    if (isReward(part, place)) checkReward(part, place);
    if (!isInTable(place)) checkKeys(part, place);
    // Either key makes the part a price, so that a price lacking the other one is reported. But
    // "c" must be a number for that: in an offer, the same key may hold the whole price as an
    // object.
    if (part.contains("a") || (part.contains("c") && part["c"].is_number())) checkPrice(part, place);
    for (const auto& [key, inner] : part.items()) check(inner, place + "/" + key);
  }
  // A part with a type isn't always a reward: nodes of heroes' paths and products of the store have a type, too.
  static bool isReward(const json& part, const std::string& place) {
    if (!part.contains("type")) return false;
    // In a live file, a type given as a word is enough, so a reward that lacks its amount is still
    // recognised and reported. In a table, or next to a price, the part must also have an amount
    // or a param.
    const bool isNamed = part["type"].is_string() && !isInTable(place) && !part.contains("price");
    return isNamed || part.contains("amount") || part.contains("param");
  }
  // Whether a number may be negative at `place`: anything in Bots*.json, GameModes.json and Battle.json; anything in
  // `ui`, whose `value` can be EARLY_UNLOCK; `p` in Offers.json, where -1 allows any number of purchases; and `amount`,
  // which checkReward checks.
  static bool mayBeNegative(const std::string& place) {
    // Static, as compiling a regex is slow and check() asks for each negative number.
    static const std::regex PLACES(
        R"(.*/(Bots\w*|GameModes|Battle)\.json: .*|.*/(ui/\w+|amount)|.*/Offers\.json: .*/p)");
    // The pattern must cover the whole place: "deals/0/p" of Offers.json matches, but a number
    // deeper inside p doesn't.
    return std::regex_match(place, PLACES);
  }
  // Whether this is what a tier of the season pass or a level of a hero's mastery costs.
  static bool isLevelCost(const std::string& place) {
    static const std::regex PLACES(R"(.*/Season\.json: (pass/\d+/xp|mastery/lxp/\d+))");
    return std::regex_match(place, PLACES);
  }
  // A misspelt key of a single letter is often another known key, so nobody would notice it. Without one of these keys,
  // a reward would cost nothing, couldn't be bought, or there would be none.
  void checkKeys(const json& part, const std::string& place) {
    // Each pattern ends at the element itself: "deals/0" is tested for r, c and p, while
    // "deals/0/r" matches no pattern. A new list in these files needs its own line here to be
    // checked.
    static const std::pair<std::regex, std::vector<const char*>> NEEDED[] = {
        {std::regex(R"(.*/Offers\.json: (free|welcome)/\d+)"), {"r", "c"}},
        {std::regex(R"(.*/Offers\.json: deals/\d+)"), {"r", "c", "p"}},
        {std::regex(R"(.*/Offers\.json: clanShop/\d+)"), {"r", "c", "p", "s"}},
        {std::regex(R"(.*/Events\.json: \w+/calendar/\d+)"), {"r", "c"}},
        {std::regex(R"(.*/Events\.json: \w+/t/\d+)"), {"r", "p"}},
        {std::regex(R"(.*/Events\.json: \w+/shop/\d+/items/\d+)"), {"r", "cost", "num"}},
        {std::regex(R"(.*/Assignments\.json: \w+/goal/\d+)"), {"r", "t"}},
        {std::regex(R"(.*/Season\.json: ranks/\w+/\d+)"), {"r", "l"}},
        {std::regex(R"(.*/Season\.json: pass/\d+)"), {"r", "xp"}}};
    // check() calls this for live files alone, as the places of tables are excluded there.
    for (const auto& [places, keys] : NEEDED)
      if (std::regex_match(place, places))
        for (const char* key : keys)
          if (!part.contains(key)) mistakes.push_back(place + ": the key \"" + key + "\" is missing");
  }
  void checkDay(const std::string& day, const std::string& place) {
    static const std::regex DAY(R"((\d{4})-(\d\d)-(\d\d))");
    std::smatch parts;
    // May be called only after a match: before that, the parts are empty and stoi would throw. The
    // || below keeps this order.
    const auto number = [&](size_t part) { return std::stoi(parts[part]); };
    if (!std::regex_match(day, parts, DAY) ||
        !(std::chrono::year(number(1)) / number(2) / number(3)).ok())  // 2027-02-30 would never come
      mistakes.push_back(place + ": " + day + " is no day such as 2027-01-14");
  }
  void checkLetters(const json& letters, const std::string& file) {
    // The allowed keys are taken from the fields of DatabaseMessage itself, so a field added there
    // is known here at once. The two days are added by hand, since they belong to the list in the
    // file.
    std::set<std::string> known{"from", "until"};
    Server::DatabaseMessage letter;
    fields(letter, [&known](const char* key, auto&) { known.insert(key); });
    // Within this method, the lambda hides the member of the same name.
    const auto checkKeys = [&](const json& one) {
      for (const auto& [key, value] : one.items())
        if (!known.contains(key))
          mistakes.push_back(file + one.at("title").get<std::string>() + ": letters have no '" + key +
                             "'; what they bring is in 'rewards'");
    };
    // These two letters have no days, so just their keys are checked.
    for (const char* name : {"welcome", "owed"}) checkKeys(letters.at(name));
    for (const json& one : letters.at("toAll")) {
      const std::string from = one.at("from"), until = one.at("until"),
                        place = file + one.at("title").get<std::string>();
      for (const std::string& day : {from, until}) checkDay(day, place);
      // Comparing the days as text works because year, month and day stand in this order with a
      // fixed number of digits: "2027-01-14" < "2027-02-11". A letter that ends on the day it
      // begins is a mistake as well.
      if (until <= from) mistakes.push_back(place + ": ends on " + until + ", before it begins");
      checkKeys(one);
    }
  }
  // The names of seasons, heroes or themes that take turns. Each name needs the day from which it takes part: without
  // that day, a name added to the list would change whose turn it is now.
  std::vector<std::string> takingTurns(const json& rules, const char* list, const char* name,
                                       const std::string& place) {
    std::vector<std::string> names;
    for (const json& one : rules.value(list, json::array())) {
      // An entry may be a bare word instead of an object. It then has no day, so it is reported
      // with its JSON text, and it isn't among the names returned.
      const std::string own = one.is_object() ? one.at(name).get<std::string>() : one.dump();
      if (one.is_object()) names.push_back(own);
      if (one.is_object() && one.contains("from")) checkDay(one["from"], place + ": " + own);
      else
        mistakes.push_back(place + "/" + list + ": " + own +
                           R"( needs the day on which it joins the others, "from": )" +
                           R"("2027-02-11": it has the first turn from then on)");
    }
    return names;
  }
  // A rule says which deed brings points in an event. It must be a deed that the game server counts.
  void checkRule(const json& rule, const std::string& place) {
    using enum TowRule::TowRuleType;
    const std::string what = rule.at("rd");
    // Reports the deed unless it is known, and names the allowed ones, so that each case below
    // stays a single expression.
    const auto require = [&](bool isKnown, const char* known) {
      if (!isKnown) mistakes.push_back(place + ": \"rd\": \"" + what + "\" must be " + known);
    };
    switch (TowRule::TowRuleType(rule.at("rt").get<int>())) {
      case KillWhat:  // checks only how the name begins; LooksCheck.h reports unknown zombies and mercenaries
        return require(what == "Player" || what.starts_with("Zombie-") || what.starts_with("Mercenary-"),
                       "Player, or one such as Zombie-Red or Mercenary-Sniper");
      case CollectWhat: return require(what == "Coin", "Coin");
      // A name without a dot is allowed here and means look 0: "Zoe" is looked up as "Zoe.0".
      case GainXp: return checkLook(what, 0, place);
      case KillZombieWith:
      case KillMercenaryWith:
      case KillPlayerWith:
      case CollectCoinWit:
        // The dot is demanded separately, because checkLook would complete "Zoe" to "Zoe.0" and
        // let an empty name or a rarity pass.
        require(what.find('.') != what.npos, "a hero's look, such as Zoe.1");
        return checkLook(what, 0, place);
      default: mistakes.push_back(place + ": there is no rule \"rt\": " + rule["rt"].dump());
    }
  }
  void checkEventMode(const json& event, const std::string& place) {
    constexpr size_t SLOTS = 6;  // how many rewards the event's card can show
    const std::string mode = event.at("mode");
    // An event without a mode or rewards throws, which readLive reports.
    if (!m_Tables.need<GameModes>().GetRow(mode)) mistakes.push_back(place + ": GameModes.json has no mode " + mode);
    if (event.at("rewards").size() > SLOTS)
      mistakes.push_back(place + ": can have " + std::to_string(SLOTS) + " rewards at most");
  }
  void checkOffers(const json& offers, const std::string& file) {
    // Looks up a row by the text in `row`; it hides the member check() within this method. `file`
    // already ends with ": ".
    const auto check = [&](const auto& table, const json& row, const char* name) {
      if (!table.GetRow(row.get<std::string>())) mistakes.push_back(file + name + " has no row " + row.dump());
    };
    // An item without "s" is skipped, as checkKeys has reported it.
    for (const json& offer : offers.value("clanShop", json::array()))
      if (offer.contains("s")) check(m_Tables.need<ClanShop>(), offer["s"], "ClanShop.json");
    // With a JSON pointer, value() gives the empty array if any step of the path is absent, so a
    // file without this event is fine.
    for (const json& pack : offers.value("/moneyEvent/packs"_json_pointer, json::array()))
      check(m_Tables.need<CurrencyShop>(), pack, "CurrencyShop.json");
    // A limit is one class after "c-" or one rarity after "r-", such as "r-epic"; without a limit,
    // the frenzy passes.
    static const std::regex LIMIT("c-(Brute|Assassin|Striker)|r-(common|rare|epic|legendary)");
    for (const json& frenzy : offers.value("/frenzies/weekly"_json_pointer, json::array()))
      if (const std::string limit = frenzy.value("limit", ""); !limit.empty() && !std::regex_match(limit, LIMIT))
        mistakes.push_back(file + "frenzies can't be for " + limit);
  }
  void checkEffects(const json& season, const std::string& place) {
    // Each key is an effect and its value a list of partner effects; both must be names of
    // BattleEffect.
    for (const auto& [effect, partners] : season.at("battleModifiers").items()) {
      checkEffect(effect, place);
      for (const std::string partner : partners) checkEffect(partner, place);
    }
  }
  void checkEffect(const std::string& name, const std::string& place) {
    if (!named<BattleEffect>(name)) mistakes.push_back(place + ": there is no battle effect " + name);
  }
  // Tells apart a misspelt hero and one that has a row but isn't used, since they are put right in
  // different files.
  void checkHero(const std::string& id, const std::string& place) {
    const HeroesRow* row = m_Tables.need<Heroes>().GetRow(id);
    if (!row) mistakes.push_back(place + ": there is no hero " + id);
    else if (!row->Used) mistakes.push_back(place + ": " + id + " isn't in the game, as Heroes.json says (Used)");
  }
  // Tables and live files follow different rules: in a table, a reward's type must be a number,
  // and checkKeys isn't applied.
  static bool isInTable(const std::string& place) { return place.find("/Configurations/") != place.npos; }
  // A client that gets a price or a reward without this number can't read its data, and doesn't start.
  static bool hasNumber(const json& part, const char* key) {
    return part.contains(key) && part[key].is_number_integer();
  }
  void checkPrice(const json& price, const std::string& place) {
    // The return is needed: the lines below read price["c"], and on a const object [] must not be
    // used with an absent key.
    if (!hasNumber(price, "c"))  // else it would be a price in gold
      return mistakes.push_back(place + R"(: a price needs a currency, such as "c": 2)");
    if (!hasNumber(price, "a")) mistakes.push_back(place + R"(: a price needs how much, such as "a": 100)");
    // nameOf answers "?" for a number that is no currency.
    if (Server::nameOf(Server::Currency(price["c"].get<int>())) == "?")
      mistakes.push_back(place + ": there is no currency " + price["c"].dump());
    // What follows concerns real money alone: the place must be one where the store looks, and the
    // price must name a product.
    if (price["c"] != int(Server::Currency::RealMoney)) return;
    if (!isInStore(place))
      mistakes.push_back(place + ": real money can't pay for this, as the store never hears of it");
    if (!price.contains("d")) mistakes.push_back(place + R"(: real money pays for a product, such as "d": "gold.bag")");
  }
  // Whether an IStoreSeller looks in this place for products that cost real money.
  static bool isInStore(const std::string& place) {
    // The three literals join into one pattern, so each but the last must end with "|".
    static const std::regex PLACES(R"(.*/(CrateShop|CurrencyShop|SingleOffer)\.json: .*|)"
                                   R"(.*/Offers\.json: (piggyBanks|clanShop|welcome)/.*|)"
                                   R"(.*/Events\.json: HeroOfTheWeek/.*)");
    return std::regex_match(place, PLACES);
  }
  void checkReward(const json& reward, const std::string& place) {
    checkKind(reward, place);
    // "ICON" stands for a hero's picture: the server puts the picture's number there.
    const bool isHisPicture = reward.value("amount", json()) == "ICON";
    // Without a usable amount, the method ends here, because the next line reads reward["amount"]
    // from a const object.
    if (!isHisPicture && !hasNumber(reward, "amount"))
      return mistakes.push_back(place + R"(: a reward needs how many, such as "amount": 1)");
    const json& amount = reward["amount"];
    // The type may be a word or its number, so both are compared.
    const bool isHero = reward["type"] == "HeroSkin" || reward["type"] == int(RewardType::HeroSkin);
    const bool isRange = amount == 0 && reward.contains("minAmount");
    // An amount of 0 is right in two cases: beside a minAmount, and for a HeroSkin, where it is
    // the number of the look, so "Zoe" with 0 means "Zoe.0". Negative amounts are reported here,
    // as mayBeNegative leaves them to this method.
    if (!isHisPicture && amount < 1 && !isRange && !(isHero && amount == 0))
      mistakes.push_back(place + ": an amount of " + amount.dump() + " must be 1 or more");
    if (reward["type"].is_string() && isInTable(place))
      mistakes.push_back(place + ": " + reward["type"].dump() + " must be its number, " +
                         std::to_string(int(RewardDataRaw::RewardTypeFromString(std::string(reward["type"])))) +
                         ", or it can be seen, but not claimed");
  }
  // Checks that the type exists and that param, or the amount for rewards known by a number, names
  // something that exists. Besides real rewards, it gets small objects put together by the
  // callers, so the amount may be absent here.
  void checkKind(const json& reward, const std::string& place) {
    const json& type = reward["type"];
    const bool isNumber = type.is_number_integer();
    const std::string told = type.is_string() ? type.get<std::string>() : type.dump();
    const RewardType known = isNumber ? RewardType(type.get<int>()) : RewardDataRaw::RewardTypeFromString(told);
    const std::string name = Server::nameOf(known), param = reward.value("param", "");
    // Stays 0 if the amount is absent or is the word "ICON".
    const int number = reward.contains("amount") && reward["amount"].is_number() ? reward["amount"].get<int>() : 0;
    // `told` is a word or a number. For a known type, `name` equals the word, but differs from the number.
    if ((name == told) == isNumber) mistakes.push_back(place + ": there is no reward " + told);
    else if (known == RewardType::HeroCard) {
      if (!isChosenLater(param)) checkHero(param, place);
    } else if (known == RewardType::HeroSkin) checkLook(param, number, place);
    else if (!isKnown(known, param, number))
      mistakes.push_back(place + ": there is no " + name + " " + (param.empty() ? std::to_string(number) : param));
  }
  // These names have no row in Heroes.json, so callers let them pass before they look there.
  static bool isChosenLater(const std::string& hero) {  // drawn by lot, or the hero of the week or of the offer
    return hero.empty() || named<Rarity>(hero) || hero == "HERO" || hero == "Variant";
  }
  // The look is given by both parameters, "Zoe" and 1, or by `param` alone, "Zoe.1".
  void checkLook(const std::string& param, int skin, const std::string& place) {
    if (isChosenLater(param)) return;
    // Without a dot, find gives npos, which min turns into the length. "Zoe.1" has its dot at 3
    // and is used whole, and `skin` is ignored; "Zoe" with skin 1 becomes "Zoe.1". In both cases
    // the hero is "Zoe".
    const size_t dot = std::min(param.find('.'), param.size());
    const std::string look = dot < param.size() ? param : param + "." + std::to_string(skin);
    checkHero(param.substr(0, dot), place);
    if (!m_Tables.need<Skins>().GetRow(look)) mistakes.push_back(place + ": Skins.json has no " + look);
  }
  bool isKnown(RewardType type, const std::string& param, int number) const {
    // Searches a column that isn't the table's key, where GetRow can't help.
    const auto isIn = [](const auto& table, auto column, const auto& wanted) {
      return std::ranges::find(table.rows, wanted, column) != table.rows.end();
    };
    switch (type) {
      case RewardType::Currency: return Server::currencyNamed(param).has_value();
      // A crate's param is the name of the table with its contents, so that table must exist.
      case RewardType::Lootbox: return m_Tables.GetConfigurationsData().find(param);
      case RewardType::Trail: return m_Tables.need<Trails>().GetRow(param);
      case RewardType::DropPod: return m_Tables.need<DropPads>().GetRow(param);
      case RewardType::ModeSlot:
        return param == "GroupEvents" || isIn(m_Tables.need<ModeSlots>(), &ModeSlotsRow::UnlockGroup, param);
      // Titles, like icons below, are known by the number in amount, not by param.
      case RewardType::PlayerTitle: return isIn(m_Tables.need<Titles>(), &TitlesRow::TitleID, number);
      case RewardType::PlayerIco:
        // With a param, the icon is given by its rarity, and the number isn't looked at.
        if (!param.empty()) return named<Rarity>(param).has_value();
        // `number` is 0 for the amount "ICON", which the server replaces by the number of a hero's icon.
        return number == 0 || isIn(m_Tables.need<Icons>(), &IconsRow::IconID, number);
      case RewardType::BoosterCard: {  // a card in JSON, or only its rarity, with or without a hero: "Zoe-Rare"
        if (param.starts_with('{')) return true;
        // "Zoe-Rare" has its dash at 3, so the hero is "Zoe" and the rarity "Rare". Without a
        // dash, npos + 1 wraps to 0, and the whole param is taken as the rarity.
        const size_t dash = param.find('-');
        const bool isHeroKnown =
            dash == param.npos || isIn(m_Tables.need<Heroes>(), &HeroesRow::Id, param.substr(0, dash));
        return isHeroKnown && named<Rarity>(std::string_view(param).substr(dash + 1));
      }
      case RewardType::Blueprint: return param.empty() || named<WeaponAttachmentSlot>(param);
      case RewardType::WeaponAttachment: {
        // A piece in JSON, its quality alone in crates, else "Scope#2", or "#2" for any slot.
        const size_t mark = std::min(param.find('#'), param.size());
        // "Scope#2" gives the slot "Scope" and quality 2; "#2" gives an empty slot. Without "#",
        // the whole param is the slot and the quality is 0.
        const std::string slot = param.substr(0, mark);
        // If "#" is the last character, the pointer is at the closing zero of the string, and atoi
        // gives 0.
        const int quality = mark < param.size() ? std::atoi(&param[mark + 1]) : 0;
        if (quality >= int(GEAR_QUALITIES)) return false;
        return param.starts_with('{') || slot.empty() || named<WeaponAttachmentSlot>(slot) ||
               std::ranges::count(GEAR_QUALITY_NAMES, slot);
      }
      // For the remaining types there is nothing to look up.
      default: return true;
    }
  }
  // What the shop's tables sell must have a price, and a crate a table that says what it may hold.
  void checkGoods(const Sheet& sheet, const std::string& file) {
    // Starting behind the header also means that sheet[0] exists whenever the body runs. The
    // column is limited by both rows, as a row can be shorter than the header.
    for (size_t i = HEADER; i < sheet.size(); i++)
      for (size_t column = 0; column < std::min(sheet[0].size(), sheet[i].size()); column++) {
        const std::string &title = sheet[0][column], &cell = sheet[i][column], place = file + ": " + sheet[i][0];
        if (title == "Crate") checkKind({{"type", "Lootbox"}, {"param", cell}}, place);
        if (title != "Cost" && title != "MainCost") continue;
        // Broken JSON becomes a discarded value, which is no object, so it is reported like an
        // empty price. What a proper price contains has been checked by check() already.
        if (const json price = json::parse(cell, nullptr, false); !price.is_object() || price.empty())
          mistakes.push_back(place + ": " + title + R"( must be a price, such as {"c": 0, "a": 60})");
      }
  }
  // Whoever opens a crate or a capsule must get something.
  void checkChances(const std::string& name, const std::string& file) {
    if (!m_Tables.GetConfigurationsData().find(name)) return;  // nobody reads the table: checkSheets names it
    // Stays true until some row can really give something; one such row is enough.
    bool isEmpty = true;
    if (const auto* crate = m_Tables.GetConfig<CrateConfig>(name))
      for (const CrateConfigRow& row : crate->rows) {
        const auto& counts = row.CountAndChance.all;
        const bool isDrawn = std::ranges::any_of(counts, [](const auto& one) { return one.chance > 0; });
        // A row that can be drawn needs at least one count with a chance, even if other rows are
        // fine.
        if (row.TotalChance > 0 && !isDrawn)
          mistakes.push_back(file + ": " + row.RewardType + " " + row.RewardCategory +
                             ": a chance in S1, S2 and so on must be above 0, or the crate can't be opened");
        // A row gives nothing if it is never drawn, or if none of its counts has both a chance and
        // a number above 0: a chance of 50 for a count of 0 isn't enough.
        isEmpty &= row.TotalChance <= 0 ||
                   std::ranges::none_of(counts, [](const auto& one) { return one.chance > 0 && one.count > 0; });
      }
    // A capsule's row has a single chance, so that alone decides.
    if (const auto* capsule = m_Tables.GetConfig<CapsuleConfig>(name))
      for (const CapsuleConfigRow& row : capsule->rows) isEmpty &= row.Chance <= 0;
    if (isEmpty) mistakes.push_back(file + ": a chance must be above 0, or nothing ever comes out");
  }

  // Whoever reaches a row of the trophy road can claim all rows before it, so the rows must be sorted by trophies.
  void checkOrder(const Sheet& road, const std::string& file) {
    // Begins at 3 because rows 0 and 1 are the header and row 2 has no step before it. Two steps
    // at the same number of trophies are allowed.
    for (size_t i = 3; i < road.size(); i++)
      if (std::atoi(road[i][0].c_str()) < std::atoi(road[i - 1][0].c_str()))
        mistakes.push_back(file + ": the step at " + road[i][0] + " trophies must stand above that at " +
                           road[i - 1][0]);
  }

  void checkAssignments(const json& groups, const std::string& place) {
    for (const auto& [group, rules] : groups.items()) {
      if (rules.at("days") < 1) mistakes.push_back(place + group + ": days must be 1 or more");
      // Zero slots are tested first, as % by 0 is undefined. With 4 slots, 8 assignments pass, but
      // 10 leave a remainder of 2 and are reported.
      const size_t count = rules.at("all").size(), slots = rules.at("slots");
      // The server cuts the list into sets of `slots` assignments. The last ones of each set are for owners of the
      // season pass.
      if (slots == 0 || count % slots != 0)
        mistakes.push_back(place + group + ": " + std::to_string(count) + " assignments aren't a multiple of its " +
                           std::to_string(slots) + " slots: ordinary ones would come into those of the pass");
      for (const json& one : rules.at("all")) {
        const std::string id = one.at("id"), option = one.at("option");
        if (!hasNumber(one, "t") || one["t"] < 1)
          mistakes.push_back(place + group + ": " + id + " needs how much is to be done, such as \"t\": 3");
        // At most one mistake comes from this chain. The test for null must stay first, because
        // the others use `kind`.
        const AssignmentKind* kind = AssignmentKind::find(id);
        if (!kind) mistakes.push_back(place + group + ": there is no assignment " + id);
        else if (one.value("one", false) && !kind->isOneBattle(true))
          mistakes.push_back(place + group + ": " + id + " can't be for one battle, as no text says so");
        else if (!AssignmentCondition::read(kind->option, option, m_Tables) ||
                 // For a gadget or an item, AssignmentCondition::read takes any word.
                 (kind->option == AssignmentOption::Gadget && !named<GadgetType>(option)) ||
                 (kind->option == AssignmentOption::Item && option != "Medkit" && option != "Kevlar"))
          mistakes.push_back(place + group + ": " + id + " can't be for '" + option + "'");
      }
    }
  }

  ConfigurationsModule& m_Tables;
};
}  // namespace

// Creates the checker, feeds it all files and returns the mistakes; an empty list means that none
// was found. The tables must be loaded before, since the rows the files refer to are looked up in
// them.
std::vector<std::string> checkRewards(ConfigurationsModule& tables) {
  RewardCheck check(tables);
  for (const std::string& file : engine::Content::all("live/", ".json")) check.readLive(file);
  for (const std::string& file : engine::Content::all("Configurations/", ".json")) check.readSheet(file);
  // If the search finds no such file, the plain name is read in its place.
  check.readAchievements(engine::Content::find("Definitions/Achievements", ".json").value_or("Achievements.json"));
  check.checkTexts();
  // The move is needed to avoid a copy, since a member of a local object isn't moved by itself on
  // return.
  return std::move(check.mistakes);
}

}  // namespace QV::Meta
