/*
 * Reads a recipe of moves into layers of states and a list of turns. All lines share one list of
 * values: the first mention of a name adds it, and states and turns refer to it by index. get
 * keeps each result by name and reads it again only when Recipes hands out another recipe.
 */
#include "engine/figures/Moves.h"

#include <stdexcept>

#include "engine/core/Recipes.h"

namespace engine {
namespace {
float numberOf(const std::string& text) {
  float number;
  read(Value{Value::Kind::Word, text, {}, {}}, number);
  return number;
}

size_t placeOf(const std::string& value, Moves& moves) {
  const auto known = std::ranges::find(moves.values, value, &Moves::Value::name);
  // Taken before the push, when the end of the list is just where the new entry will go: with two
  // values known, a third gets index 2.
  const auto place = size_t(known - moves.values.begin());
  if (known == moves.values.end()) moves.values.push_back({value});
  return place;
}

std::vector<std::string> namesOf(const Value& value) {
  if (value.kind != Value::Kind::List) return {value.text};
  std::vector<std::string> names;
  for (const Value& item : value.items) names.push_back(item.text);
  return names;
}

Move readMove(const TreeNode& line, Moves& moves) {
  Move move{line.name};
  std::vector<std::string> clips{line.name};
  // Three forms become conditions: speedSqr>4 is split at its sign, a bare word such as dead means
  // above 0.5, and a key with a number asks for equality. The keys on, clip, fade and rate are
  // taken first, so values of these names can't be tested for equality. A rate that starts with a
  // letter names a value, which begins at 1 to give normal speed until it is set.
  for (auto& [key, value, number] : line.words) {
    size_t sign = value.text.find_first_of("<>");
    if (key.empty() && sign != value.text.npos)
      move.conditions.push_back(
          {placeOf(value.text.substr(0, sign), moves), value.text[sign], numberOf(value.text.substr(sign + 1))});
    else if (key.empty()) move.conditions.push_back({placeOf(value.text, moves), '>', 0.5f});
    else if (key == "on") move.trigger = placeOf(value.text, moves);
    else if (key == "clip") clips = namesOf(value);
    else if (key == "fade") read(value, move.fade);
    else if (key == "rate" && std::isalpha((unsigned char)value.text[0]))
      moves.values[move.rateValue = placeOf(value.text, moves)].first = 1;
    else if (key == "rate") read(value, move.rate);
    else move.conditions.push_back({placeOf(key, moves), '=', numberOf(value.text)});
  }
  // Without a clip key the state's own name is the clip; "none" leaves the list empty.
  for (const std::string& clip : clips)
    if (clip != "none") move.clips.push_back(Clip::get(clip));
  const bool isEndless = std::ranges::any_of(move.clips, [](auto& clip) { return clip && clip->loops; });
  if (move.trigger != Move::NONE && isEndless)
    throw std::runtime_error("a trigger starts a clip that loops: it would never end");
  return move;
}

Moves::Turn readTurn(const TreeNode& line, Moves& moves) {
  if (line.words.size() != 1) throw std::runtime_error("needs one value to turn by");
  // A bare word turns by the value itself, factor 1; a key with a number turns by the value times
  // that number.
  const auto& [key, value, number] = line.words[0];
  if (key.empty()) return {line.name, placeOf(value.text, moves)};
  return {line.name, placeOf(key, moves), numberOf(value.text)};
}
}  // namespace

std::shared_ptr<const Moves> Moves::get(std::string_view name) {
  static std::map<std::string, std::pair<std::shared_ptr<const Recipe>, std::shared_ptr<const Moves>>, std::less<>> all;
  auto recipe = Recipes::need(".moves", name);
  // These refer to the entry in the map, so the assignments at the end fill it.
  auto& [source, known] = all[std::string(name)];
  if (known && source == recipe) return known;
  auto moves = std::make_shared<Moves>();
  // Without a recipe the result has no layers, but it is not null.
  for (const TreeNode& layer : recipe ? recipe->node.children : std::vector<TreeNode>()) {
    bool isTurns = layer.name == "Turns";
    if (!isTurns) moves->layers.push_back({layer.name, {}});
    for (const TreeNode& line : layer.children)
      recipe->attempt(line.line, line.name, [&] {
        if (isTurns) moves->turns.push_back(readTurn(line, *moves));
        else moves->layers.back().states.push_back(readMove(line, *moves));
      });
  }
  source = recipe;
  known = moves;
  return known;
}

}  // namespace engine
