#include "game/assignments/RewardCheck.h"

#include <regex>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/texts/Languages.h"
#include "game/assignments/AssignmentKinds.h"
#include "game/heroes/LegendBase.h"
#include "game/requests/Rewards.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/enums/GadgetType.h"
#include "simulation/enums/GameType.h"
#include "tools/json/json.h"

namespace QV::Meta {
namespace {
using nlohmann::json;
using Server::RewardDataRaw, Server::RewardType;

class RewardCheck {
 public:
  explicit RewardCheck(ConfigurationsModule& tables) : m_Tables(tables) {}

  void readLive(const std::string& file) try {
    const json content = json::parse(engine::Content::read(file).value_or(""));
    for (const auto& [key, part] : content.items()) check(part, file + ": " + key);
    if (file.ends_with("/Assignments.json")) checkAssignments(content, file + ": ");
    if (file.ends_with("/Events.json"))
      for (const auto& [event, rules] : content.items()) {
        const std::string place = file + ": " + event;
        for (const std::string& hero : takingTurns(rules, "heroes", "hero", place)) checkHero(hero, place);
        takingTurns(rules, "themes", "theme", place);
      }
    if (file.ends_with("/Letters.json"))
      for (const json& letter : content.at("toAll"))
        for (const char* when : {"from", "until"}) checkDay(letter.at(when), file);
    if (file.ends_with("/Season.json")) {
      checkEffects(content, file);
      if (takingTurns(content, "seasons", "locId", file).empty()) mistakes.push_back(file + ": there is no season");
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
    const Sheet sheet = ::readSheet(file, error).value_or(Sheet());
    for (const auto& row : sheet)
      for (const std::string& cell : row)
        if (cell.starts_with('{') || cell.starts_with('['))
          check(json::parse(cell, nullptr, false), file + ": " + row[0]);
    constexpr size_t HEADER = 2;  // names and types of the columns
    if (sheet.size() <= HEADER || sheet[0].empty() || sheet[0][0] != "RewardType") return;
    for (size_t i = HEADER; i < sheet.size(); i++)  // what a crate or a capsule may hold
      if (sheet[i].size() > 1) checkReward({{"type", sheet[i][0]}, {"param", sheet[i][1]}}, file);
      else mistakes.push_back(file + ": line " + std::to_string(i + 1) + " has no param");
  } catch (const json::exception& error) {
    mistakes.push_back(file + ": " + error.what());
  }
  void checkTexts() {
    const auto texts = Corvane::Core::LanguagesDefinitions::Language{.textFile = "English"}.loadTexts().value();
    for (const AssignmentKind& kind : AssignmentKind::all())
      for (const char* text : {kind.text, kind.textOfOne})
        if (text && !texts.contains("ID_Assignment_" + std::string(text)))
          mistakes.push_back("English.txt: ID_Assignment_" + std::string(text) + " is missing");
  }
  std::vector<std::string> mistakes;

 private:
  void check(const json& part, const std::string& place) {
    if (!part.is_structured()) return;
    if (part.contains("amount") && part.contains("type")) checkReward(part, place);
    for (const auto& [key, inner] : part.items()) check(inner, place + "/" + key);
  }
  void checkDay(const std::string& day, const std::string& place) {
    static const std::regex DAY(R"(\d{4}-(0\d|1[0-2])-[0-3]\d)");
    if (!std::regex_match(day, DAY)) mistakes.push_back(place + ": " + day + " is no day such as 2027-01-14");
  }
  // The names of seasons, heroes or themes. Who joins them without a day would change whose turn it is now.
  std::vector<std::string> takingTurns(const json& rules, const char* list, const char* name,
                                       const std::string& place) {
    std::vector<std::string> names;
    for (const json& one : rules.value(list, json::array())) {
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
  void checkEffects(const json& season, const std::string& place) {
    for (const auto& [effect, partners] : season.at("battleModifiers").items()) {
      checkEffect(effect, place);
      for (const std::string partner : partners) checkEffect(partner, place);
    }
  }
  void checkEffect(const std::string& name, const std::string& place) {
    if (!named<BattleEffect>(name)) mistakes.push_back(place + ": there is no battle effect " + name);
  }
  void checkHero(const std::string& id, const std::string& place) {
    const HeroesRow* row = m_Tables.need<Heroes>().GetRow(id);
    if (!row) mistakes.push_back(place + ": there is no hero " + id);
    else if (!row->Used) mistakes.push_back(place + ": " + id + " isn't in the game, as Heroes.json says (Used)");
  }
  void checkReward(const json& reward, const std::string& place) {
    const json& type = reward["type"];
    const bool isNumber = type.is_number_integer();
    const std::string told = type.is_string() ? type.get<std::string>() : type.dump();
    const RewardType known = isNumber ? RewardType(type.get<int>()) : RewardDataRaw::RewardTypeFromString(told);
    const std::string name = Server::nameOf(known), param = reward.value("param", "");
    if ((name == told) == isNumber)  // who has no name is called by his number
      mistakes.push_back(place + ": there is no reward " + told);
    else if (known == RewardType::HeroCard || known == RewardType::HeroSkin) checkHeroOf(param, place);
    else if (!isKnown(known, param)) mistakes.push_back(place + ": there is no " + name + " " + param);
  }
  void checkHeroOf(const std::string& param, const std::string& place) {  // "Zoe", or his skin "Zoe.1"
    const bool isDrawn = param.empty() || named<Rarity>(param), isOfWeek = param == "HERO",
               isOfOffer = param == "Variant";
    if (!isDrawn && !isOfWeek && !isOfOffer) checkHero(param.substr(0, param.find('.')), place);
  }
  bool isKnown(RewardType type, const std::string& param) const {
    switch (type) {
      case RewardType::Currency: return Server::currencyNamed(param).has_value();
      case RewardType::Lootbox: return m_Tables.GetConfigurationsData().find(param);
      default: return true;
    }
  }

  void checkAssignments(const json& groups, const std::string& place) {
    for (const auto& [group, rules] : groups.items()) {
      if (rules.at("days") < 1) mistakes.push_back(place + group + ": days must be 1 or more");
      const size_t count = rules.at("all").size(), slots = rules.at("slots");
      if (slots == 0 || count % slots != 0)  // the server takes them in turn
        mistakes.push_back(place + group + ": " + std::to_string(count) + " assignments aren't a multiple of its " +
                           std::to_string(slots) + " slots: ordinary ones would come into those of the pass");
      for (const json& one : rules.at("all")) {
        const std::string id = one.at("id"), option = one.at("option");
        const AssignmentKind* kind = AssignmentKind::find(id);
        if (!kind) mistakes.push_back(place + group + ": there is no assignment " + id);
        else if (!AssignmentCondition::read(kind->option, option, m_Tables) ||
                 (kind->option == AssignmentOption::Gadget && !named<GadgetType>(option)))  // clients take any word
          mistakes.push_back(place + group + ": " + id + " can't be for '" + option + "'");
      }
    }
  }

  ConfigurationsModule& m_Tables;
};
}  // namespace

std::vector<std::string> checkRewards(ConfigurationsModule& tables) {
  RewardCheck check(tables);
  for (const std::string& file : engine::Content::all("live/", ".json")) check.readLive(file);
  for (const std::string& file : engine::Content::all("Configurations/", ".json")) check.readSheet(file);
  check.checkTexts();
  return std::move(check.mistakes);
}

}  // namespace QV::Meta
