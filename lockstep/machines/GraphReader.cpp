/*
 * Builds a Machine from the text of a state graph, line by line. Indentation decides which state a
 * line belongs to, and m_Open holds the chain of states around the present line. Actions go into
 * their state at once, while transitions wait in m_Jumps until all states are known, and are then
 * sorted and attached. A mistake is noted with its line number and reading goes on, so one run can
 * report several bad lines.
 */
#include <algorithm>
#include <stdexcept>

#include "lockstep/machines/Machine.h"

namespace {
[[noreturn]] void fail(const std::string& text) { throw std::runtime_error(text); }

// Splits a line into words and signs, which are taken from its front one after the other.
class Tokens {
 public:
  // Everything from '#' on is dropped. The tokens are views into the line, so its text must
  // outlive them.
  explicit Tokens(std::string_view line) : m_Rest(line.substr(0, line.find('#'))) { skipBlanks(); }

  bool atEnd() const { return m_Rest.empty(); }
  // The end of the line counts as a sign too, which stops the loop in readConstants when a ')' is
  // missing.
  bool atSign() const { return atEnd() || isSign(m_Rest[0]); }
  // Takes the token only if it matches as a whole: "enter" isn't accepted from "entering".
  bool accept(std::string_view token) {
    if (peek() != token) return false;
    next();
    return true;
  }
  void expect(std::string_view token) {
    if (!accept(token)) fail("'" + std::string(token) + "' expected instead of '" + std::string(peek()) + "'");
  }
  std::string_view word() {
    if (atSign()) fail("a name expected instead of '" + std::string(peek()) + "'");
    return next();
  }
  Fixed number() {
    Fixed value;
    std::string_view text = next();
    if (!Fixed::parse(text, value)) fail("a number expected instead of '" + std::string(text) + "'");
    return value;
  }

 private:
  static bool isSign(char c) { return c == '(' || c == ')' || c == ','; }
  // A bracket or comma is a token by itself even without blanks around it, but "->" isn't such a
  // sign: in "->Run" the whole is one word, so the arrow needs a blank after it.
  std::string_view peek() const {
    if (!m_Rest.empty() && isSign(m_Rest[0])) return m_Rest.substr(0, 1);
    return m_Rest.substr(0, m_Rest.find_first_of(" \t\r(),"));
  }
  std::string_view next() {
    std::string_view token = peek();
    m_Rest.remove_prefix(token.size());
    skipBlanks();
    return token;
  }
  void skipBlanks() { m_Rest.remove_prefix(std::min(m_Rest.find_first_not_of(" \t\r"), m_Rest.size())); }

  std::string_view m_Rest;
};
}  // namespace

class GraphReader {
 public:
  GraphReader(const std::string& name, const Leaves& leaves, std::vector<std::string>& mistakes)
      : m_Machine(std::make_unique<Machine>()), m_Name(name), m_Leaves(leaves), m_Mistakes(mistakes) {
    m_Machine->path = name;
    // State 0 is a nameless root, the parent of the top states. That frees 0 to mean "none" in
    // find, in first and in a transition's target.
    m_Machine->m_States.emplace_back();
  }

  std::unique_ptr<Machine> read(std::string_view text) {
    for (m_Line = 1; !text.empty(); m_Line++) {
      std::string_view line = text.substr(0, text.find('\n'));
      // The 1 is for the line break; min covers a last line that has none.
      text.remove_prefix(std::min(line.size() + 1, text.size()));
      guarded([&] { readLine(line); });
    }
    // Higher priorities come first and equal ones keep the order of the text. Plain transitions
    // have priority 0, so an `any` with 5 is attached before them and one with -1 after them.
    std::stable_sort(m_Jumps.begin(), m_Jumps.end(),
                     [](const Jump& a, const Jump& b) { return a.priority > b.priority; });
    for (const Jump& jump : m_Jumps) {
      // Set back to the line where the transition was written, as guarded puts m_Line into its
      // message.
      m_Line = jump.line;
      guarded([&] { addTransition(jump); });
    }
    if (!m_Machine->m_States[0].first) m_Mistakes.push_back(m_Name + ": it has no state");
    return std::move(m_Machine);
  }

 private:
  // A state whose block may still go on; deeper lines that follow belong to it.
  struct Open {
    size_t indent;
    uint8_t state;
  };
  // A transition as it is written. Its target is looked up later, as that state may stand farther down in the text.
  struct Jump {
    int line;
    uint8_t from;  // the state that it leaves; for an `any`: the parent of the states that it leaves
    bool isAny;
    int32_t priority;
    std::string target;
    Machine::Transition transition;
  };

  // What a line added before its mistake stays in the machine. Exceptions other than
  // std::runtime_error pass through.
  template <class Step> void guarded(Step&& step) {
    try {
      step();
    } catch (const std::runtime_error& mistake) {
      m_Mistakes.push_back(m_Name + ":" + std::to_string(m_Line) + ": " + mistake.what());
    }
  }

  void readLine(std::string_view line) {
    Tokens tokens(line);
    if (tokens.atEnd()) return;
    // Only spaces count as depth. With A at 0 and B at 2, a line at 2 closes B and belongs to A,
    // while a line at 4 belongs to B.
    size_t indent = line.find_first_not_of(' ');
    while (m_Open.back().state && m_Open.back().indent >= indent) m_Open.pop_back();
    uint8_t owner = m_Open.back().state;
    // Valid only until readState adds a state, since the vector may then move its elements.
    Machine::State& state = m_Machine->m_States[owner];
    // The line without indentation, remark and trailing blanks: "  do Walk  # slow" becomes "do
    // Walk".
    std::string written(line.substr(indent, line.substr(0, line.find('#')).find_last_not_of(" \t\r") + 1 - indent));
    // These counts show afterwards what the line was: a transition is kept in m_Reasons, an action
    // line in its state, and a line that began a state in neither.
    size_t states = m_Machine->m_States.size(), jumps = m_Jumps.size();

    // The keywords are tried before state names, so a state can't be called "enter" or "any". Only
    // `any` may stand outside a state; it then applies to the top ones.
    if (tokens.accept("any")) {
      int32_t priority = tokens.number().floor();
      tokens.expect("->");
      readJump(tokens, owner, true, priority);
    } else if (tokens.accept("->") && isState(owner)) readJump(tokens, owner, false, 0);
    else if (tokens.accept("enter") && isState(owner)) readActions(tokens, state.enter);
    else if (tokens.accept("do") && isState(owner)) readActions(tokens, state.update);
    else if (tokens.accept("exit") && isState(owner)) readActions(tokens, state.exit);
    else readState(tokens, owner, indent);
    if (!tokens.atEnd()) fail("the line goes on with '" + std::string(tokens.word()) + "'");
    if (m_Jumps.size() > jumps) m_Machine->m_Reasons.push_back(m_Machine->m_States[owner].name + " " + written);
    else if (m_Machine->m_States.size() == states) m_Machine->m_States[owner].lines.push_back(written);
  }

  // Returns true or throws, so that it can stand in the conditions of readLine.
  static bool isState(uint8_t owner) {
    if (!owner) fail("no state begins before it");
    return true;
  }

  void readState(Tokens& tokens, uint8_t parent, size_t indent) {
    std::vector<Machine::State>& states = m_Machine->m_States;
    std::string name(tokens.word());
    // Names need to differ only among siblings; two parents may each have a child of the same
    // name.
    if (find(parent, name)) fail("there is another state " + name + " beside it");
    // The size includes the root, so the last number given is 255, the highest that fits in
    // uint8_t.
    if (states.size() > 255) fail("a graph has 255 states at most");
    int level = parent ? states[parent].level + 1 : 0;
    if (level == MachineAgent::LEVELS) fail("states lie four levels deep at most");

    auto number = uint8_t(states.size());
    Machine::State& state = states.emplace_back();
    state.name = name;
    state.parent = parent;
    state.level = uint8_t(level);
    if (tokens.accept("rank")) state.rank = tokens.number().floor();
    if (!states[parent].first) states[parent].first = number;
    m_Open.push_back({indent, number});
  }

  void readActions(Tokens& tokens, std::vector<Action>& actions) {
    do {
      std::string_view name = tokens.word();
      LeafConstants constants = readConstants(tokens);
      actions.push_back(m_Leaves.action(name, constants));
    } while (tokens.accept(","));
  }

  // Numbers start at 1 in the order of the text and are given before the sort, so priorities don't
  // change them. `to` remains 0 until addTransition looks it up.
  void readJump(Tokens& tokens, uint8_t from, bool isAny, int32_t priority) {
    Jump jump{m_Line,
              from,
              isAny,
              priority,
              std::string(tokens.word()),
              {.to = 0, .toLevel = 0, .number = uint16_t(m_Jumps.size() + 1), .isAny = isAny, .after = 0, .when = {}}};
    // The order is fixed: after "after 2", an "if" would be left over and readLine would refuse
    // the line.
    if (tokens.accept("if")) jump.transition.when = readEither(tokens);
    if (tokens.accept("after")) jump.transition.after = tokens.number();
    m_Jumps.push_back(std::move(jump));
  }

  // "and" binds tighter than "or": "a or b and c" means a or (b and c). The right side isn't
  // evaluated when the left one decides.
  Decision readEither(Tokens& tokens) {
    Decision first = readAll(tokens);
    if (!tokens.accept("or")) return first;
    return [first, second = readEither(tokens)](FrameBase& f, EntityRef entity) {
      return first(f, entity) || second(f, entity);
    };
  }
  Decision readAll(Tokens& tokens) {
    Decision first = readOne(tokens);
    if (!tokens.accept("and")) return first;
    return [first, second = readAll(tokens)](FrameBase& f, EntityRef entity) {
      return first(f, entity) && second(f, entity);
    };
  }
  Decision readOne(Tokens& tokens) {
    // Covers just the next condition: "not a and b" means (not a) and b.
    if (tokens.accept("not"))
      return [denied = readOne(tokens)](FrameBase& f, EntityRef entity) { return !denied(f, entity); };
    if (tokens.accept("(")) {
      Decision inner = readEither(tokens);
      tokens.expect(")");
      return inner;
    }
    std::string_view name = tokens.word();
    LeafConstants constants = readConstants(tokens);
    return m_Leaves.decision(name, constants);
  }

  // Reads constants such as "(minDistance 4, canStay)".
  LeafConstants readConstants(Tokens& tokens) {
    LeafConstants constants;
    if (!tokens.accept("(")) return constants;
    // The first word of each part names a constant and the rest are its values. Empty brackets are
    // a mistake, as a word must follow "(".
    do {
      constants.add(tokens.word());
      while (!tokens.atSign()) constants.addWord(tokens.word());
    } while (tokens.accept(","));
    tokens.expect(")");
    return constants;
  }

  // Follows a dotted path downwards: "Fight.Aim" is the child Aim of the child Fight of `parent`.
  // It doesn't search further up; 0 means not found.
  uint8_t find(uint8_t parent, std::string_view path) const {
    std::string_view name = path.substr(0, path.find('.'));
    const std::vector<Machine::State>& states = m_Machine->m_States;
    for (size_t i = 1; i < states.size(); i++)
      if (states[i].parent == parent && states[i].name == name)
        return name.size() == path.size() ? uint8_t(i) : find(uint8_t(i), path.substr(name.size() + 1));
    return 0;
  }

  void addTransition(const Jump& jump) {
    std::vector<Machine::State>& states = m_Machine->m_States;
    // Targets are looked up among the siblings of the state that is left; for an `any`, among the
    // children of its owner.
    uint8_t level = jump.isAny ? jump.from : states[jump.from].parent;
    Machine::Transition transition = jump.transition;
    transition.to = find(level, jump.target);
    if (!transition.to) fail("there is no state " + jump.target + " to go to");
    transition.toLevel = states[transition.to].level;
    if (!jump.isAny) return states[jump.from].transitions.push_back(transition);
    // An `any` is copied to each child whose rank is below its priority: priority 5 reaches rank 4
    // but not rank 5. The target itself isn't left out.
    for (size_t i = 1; i < states.size(); i++)
      if (states[i].parent == level && jump.priority > states[i].rank) states[i].transitions.push_back(transition);
  }

  std::unique_ptr<Machine> m_Machine;
  const std::string& m_Name;
  const Leaves& m_Leaves;
  std::vector<std::string>& m_Mistakes;
  int m_Line = 0;
  // The bottom entry stands for the root. readLine stops closing states at it, so back() always
  // has something to return.
  std::vector<Open> m_Open{{0, 0}};
  std::vector<Jump> m_Jumps;
};

// A machine is returned even if mistakes were added, and it may then be incomplete, so callers
// must look at `mistakes` before using it.
std::unique_ptr<Machine> Machine::read(const std::string& name, std::string_view text, const Leaves& leaves,
                                       std::vector<std::string>& mistakes) {
  std::unique_ptr<Machine> machine = GraphReader(name, leaves, mistakes).read(text);
  machine->text = text;
  return machine;
}
