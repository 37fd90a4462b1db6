/*
 * Looks up the formulas that the ".numbers" recipes list for a hero's ability, passive or perk and
 * computes them from the tables. get() hands each formula to compute(), which asks value() for
 * every word that isn't a number.
 */
#include "game/heroes/HeroNumbers.h"

#include "engine/core/Recipes.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "framework/content/tables/WeaponTables.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "tools/numbers/ReadNumber.h"

namespace QV::Meta {

std::vector<double> HeroNumbers::get(const std::string& heroId, const std::string& of, int step) const {
  std::vector<double> numbers;
  if (auto hero = engine::Recipes::find(".numbers", heroId))
    for (const engine::TreeNode& line : hero->node.children)
      if (line.name == of)
        for (const auto& formula : line.words) {
          const double number = compute(heroId, formula.value.text, step);
          numbers.push_back(formula.key == "accuracy" ? WeaponCatalogue::AccuracyFromMissAngle(float(number)) : number);
        }
  // Without a formula, the row named like the ability or perk gives the single number, so the
  // result is never empty.
  if (numbers.empty()) numbers.push_back(value(heroId, of == "Passive" ? "PassiveBoost" : of, step));
  return numbers;
}

// Computes a formula of names and numbers with +, -, * and /.
double HeroNumbers::compute(const std::string& heroId, std::string_view formula, int step) const {
  double sum = 0, product = 0;
  for (char sign = '+'; true;) {
    const size_t end = std::min(formula.find_first_of("+-*/"), formula.size());
    const std::string_view word = formula.substr(0, end);
    double next = 0;
    if (readNumber(word.data(), word.data() + word.size(), next).ec != std::errc{}) next = value(heroId, word, step);
    // product holds the term in progress; + and - move it into sum and start a new one, so * and /
    // bind tighter. "2+3*4" gives sum 2, then product 3, then 12, and returns 14.
    if (sign == '*') product *= next;
    else if (sign == '/') product /= next;
    else sum += std::exchange(product, sign == '-' ? -next : next);
    if (end == formula.size()) return sum + product;
    sign = formula[end];
    formula.remove_prefix(end + 1);
  }
}

// A cell such as "0.5" or "[0.5, 0.7, 1]".
static double entryOf(std::string_view cell, int step) {
  if (cell.starts_with('[')) cell = cell.substr(1, cell.size() - 2);
  // Each step drops one entry: step 1 turns "0.5, 0.7, 1" into " 0.7, 1". The last entry has no
  // comma and stays.
  for (; step > 0 && cell.find(',') != cell.npos; step--) cell.remove_prefix(cell.find(',') + 1);
  cell.remove_prefix(std::min(cell.find_first_not_of(' '), cell.size()));
  double number = 0;
  readNumber(cell.data(), cell.data() + cell.size(), number);
  return number;
}

double HeroNumbers::value(const std::string& heroId, std::string_view name, int step) const {
  // The hero's own table wins over the shared constants, and these over weapons. Only the hero's
  // rows follow step.
  if (const auto* row = m_Tables.need<HeroTable>("Hero" + heroId).GetRow(name)) return entryOf(row->Value, step);
  if (const auto* row = m_Tables.need<GameplayConstants>().GetRow(name)) return entryOf(row->Value, 0);
  if (const auto* weapon = m_Tables.need<WeaponsDefinition>().GetRow(name)) return weapon->Damage;
  contentlog::error("Heroes.numbers: " + heroId + " has no " + std::string(name));
  return 0;
}

}  // namespace QV::Meta
