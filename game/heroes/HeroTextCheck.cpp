/*
 * Goes through heroes, gadgets, classes, rarities, boosters and gear and looks for the English
 * texts and sprites that belong to them. Checker::run() drives it: need() and sprite() note what
 * is missing, and tell() also fills numbers into a description and writes it to the sheet. Hero
 * numbers come from HeroNumbers, one set for each step. Mistakes and sheet gather in one result,
 * which run() gives away at the end.
 */
#include "game/heroes/HeroTextCheck.h"

#include <set>

#include "engine/core/Content.h"
#include "engine/pictures/Sprite.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/texts/FormatText.h"
#include "framework/texts/Languages.h"
#include "framework/texts/NumberFormatting.h"
#include "game/heroes/HeroNumbers.h"
#include "game/heroes/LegendBase.h"
#include "game/heroes/roster/HeroPath.h"
#include "simulation/enums/GadgetType.h"

namespace QV::Meta {
namespace {

class Checker {
 public:
  // If the texts can't be loaded, the check goes on with none, and every text it needs is reported
  // as missing.
  explicit Checker(ConfigurationsModule& tables)
      : m_Tables(tables),
        m_Texts(Corvane::Core::LanguagesDefinitions::Language{.textFile = "English"}.loadTexts().value_or(
            Corvane::Core::Texts())) {}

  HeroTextCheck run() {
    // Has to live through the whole run: it also collects content errors logged on the way, such
    // as a name that HeroNumbers can't find.
    contentlog::Listener listener([this](const std::string& mistake) { m_Result.mistakes.push_back(mistake); });
    for (int i = 0; i < memberCount<PlayerAbility>(); i++) hero(PlayerAbility(i));
    // The 10 is just a sample to fill the placeholder; the real values stand in the heroes' paths.
    for (int i = 0; i < memberCount<GadgetUpgrades>(); i++)
      tell("GadgetUpgrade_" + std::string(nameOf(GadgetUpgrades(i))),
           "upgrade-" + std::string(nameOf(GadgetUpgrades(i))), {{10}});
    // The last member of GadgetType is left out.
    for (int i = 0; i < memberCount<GadgetType>() - 1; i++) {
      need("Gadget_" + std::string(nameOf(GadgetType(i))));
      sprite("gadget-" + std::string(nameOf(GadgetType(i))));
    }
    for (int i = 0; i < memberCount<HeroClass>(); i++) need("Class_" + std::string(nameOf(HeroClass(i))));
    for (int i = 0; i < memberCount<Rarity>(); i++) need("Rarity_" + std::string(nameOf(Rarity(i))));
    // Only the lowest and the highest tier are written to the sheet.
    for (const BoostersRow& row : m_Tables.need<Boosters>().rows)
      tell("Booster_" + row.BoosterId, "booster-" + row.BoosterId, {numbers(row.Tier1), numbers(row.Tier5)});
    for (const waDefinitionRow& row : m_Tables.need<waDefinition>().rows) {
      need("GearItem_" + row.Key);
      sprite("gear-" + row.Key);
    }
    // Skill keys end in a dash and a suffix that the text's id lacks: "Skill-2" needs
    // "GearSkill_Skill". A key without a dash is used whole.
    for (const waSkillsRow& row : m_Tables.need<waSkills>().rows)
      need("GearSkill_" + row.Key.substr(0, row.Key.rfind('-')));
    // This moves the result out, so a Checker is good for one run.
    return std::move(m_Result);
  }

 private:
  using Numbers = std::vector<double>;

  void hero(PlayerAbility ability) {
    // The hero, his ability and his passive ability share one number in their enumerations, so
    // their members must stay in the same order.
    const std::string name(nameOf(HeroName(int(ability)))), active(nameOf(ability)),
        passive(nameOf(PassiveAbility(int(ability))));
    const HeroNumbers numbers(m_Tables);
    m_Result.sheet += "\n" + name + "\n";
    need("BOT_" + name);
    tell("Ability_" + active, ability == PlayerAbility::BioticField ? "ability-BioticFieldHeal" : "ability-" + active,
         {numbers.get(name, "Ability", 0)});
    // The passive has one step more than the perks because its step 0 is the value before any node
    // is unlocked, while step 0 of a perk is its first level.
    tell("Passive_" + passive, "passive-" + passive, levels(name, "Passive", 4));
    for (std::string_view perk : perkNames(ability))
      tell("Perk_" + name + "_" + std::string(perk), name + "." + std::string(perk),
           levels(name, std::string(perk), 3));
  }
  std::vector<Numbers> levels(const std::string& hero, const std::string& of, int count) const {
    std::vector<Numbers> all;
    for (int step = 0; step < count; step++) all.push_back(HeroNumbers(m_Tables).get(hero, of, step));
    return all;
  }
  template <class Values> static Numbers numbers(const Values& values) {
    Numbers all;
    // Turns fixed point into a plain number: with 8 fraction bits, a raw value of 384 would be
    // 1.5.
    for (Fixed value : values) all.push_back(double(value.raw) / (1 << Fixed::FRACTION_BITS));
    return all;
  }

  const std::string& need(const std::string& id) {
    // Static, because the function returns a reference to it.
    static const std::string NONE = "???";
    auto found = m_Texts.find("ID_" + id);
    if (found != m_Texts.end()) return found->second;
    // The set lets each id be reported once, though tell() asks for the same description at every
    // step.
    if (m_Missing.insert(id).second) m_Result.mistakes.push_back("English.txt: ID_" + id + " is missing");
    return NONE;
  }
  void sprite(const std::string& name) {
    if (!engine::Sprite::find(name)) m_Result.mistakes.push_back("there is no sprite " + name);
  }
  void tell(const std::string& id, const std::string& icon, const std::vector<Numbers>& steps) {
    sprite(icon);
    m_Result.sheet += "  " + need(id) + ": ";
    for (const Numbers& numbers : steps) {
      std::vector<Corvane::Core::TextArgument> arguments;
      for (double number : numbers) arguments.emplace_back(Corvane::Core::NumberFormatting::Format(float(number)));
      const std::string text = Corvane::Core::formatText(need(id + "_Desc"), arguments);
      if (text.find('{') != text.npos) m_Result.mistakes.push_back("English.txt: ID_" + id + "_Desc lacks a number");
      // Steps are separated by bars, as in "name: first | second | third"; comparing addresses
      // finds the first one.
      m_Result.sheet += (&numbers == &steps.front() ? "" : " | ") + text;
    }
    m_Result.sheet += "\n";
  }

  ConfigurationsModule& m_Tables;
  Corvane::Core::Texts m_Texts;
  std::set<std::string> m_Missing;
  HeroTextCheck m_Result;
};

}  // namespace

HeroTextCheck checkHeroTexts(ConfigurationsModule& tables) { return Checker(tables).run(); }

}  // namespace QV::Meta
