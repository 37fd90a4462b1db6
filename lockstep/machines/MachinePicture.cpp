/*
 * Writes a graph as Graphviz text, with a box for each state without inner states and a cluster
 * for each other one. The transitions are gone through first, because those written with `any`
 * become lines in the label of their target, while the others become edges. The states are then
 * drawn recursively, and the edges are appended at the end.
 */
#include "lockstep/machines/Machine.h"

namespace {
std::string quoted(const std::string& text) {
  std::string result = "\"";
  for (char c : text) result += c == '"' || c == '\\' ? std::string{'\\', c} : std::string{c};
  return result + "\"";
}

std::string label(const std::string& name, const std::vector<std::string>& lines) {
  std::string text = "<b>" + name + "</b>";
  for (const std::string& line : lines) {
    text += "<br align=\"left\"/>";
    // The label is HTML-like, so these characters in a line would be read as markup.
    for (char c : line) text += c == '<' ? "&lt;" : c == '>' ? "&gt;" : c == '&' ? "&amp;" : std::string{c};
  }
  // Graphviz aligns the text before a br, so the last line needs one after it too.
  return "label=<" + text + "<br align=\"left\"/>>";
}
}  // namespace

// A state with inner states is drawn as a border around them. Graphviz can't end an edge at a border: an edge to such a
// state leads to the first box inside, and is cut off where it meets the border.
std::string Machine::picture() const {
  std::string text =
      "digraph {\n  compound=true; rankdir=LR; ranksep=0.6; nodesep=0.3; fontname=\"DejaVu Sans\"; fontsize=11; "
      "labeljust=l;\n"
      "  node [shape=box, style=\"rounded,filled\", fillcolor=\"#e8f0fe\", fontname=\"DejaVu Sans\", fontsize=10];\n"
      "  edge [fontname=\"DejaVu Sans\", fontsize=8, color=\"#555555\"];\n";
  // Follows the first inner states down to one that has a box of its own.
  auto boxOf = [this](size_t state) {
    while (m_States[state].first) state = m_States[state].first;
    return "s" + std::to_string(state);
  };
  std::vector<std::vector<std::string>> entries(m_States.size());  // of each state: the `any` transitions to it
  std::string edges;
  // Indexed by transition number, which starts at 1. Several states can hold the same `any`
  // transition, and it should be shown once.
  std::vector<bool> drawn(m_Reasons.size() + 1);
  for (size_t from = 1; from < m_States.size(); from++)
    for (const Transition& transition : m_States[from].transitions) {
      if (drawn[transition.number]) continue;
      drawn[transition.number] = true;
      std::string reason = m_Reasons[transition.number - 1u],
                  condition = reason.substr(std::min(reason.find(" if "), reason.size()));
      if (transition.isAny) {
        size_t rank = reason.find("any ");
        // "B any 3 -> D if Always" becomes "from any 3 if Always" in the label of D.
        entries[transition.to].push_back("from " + reason.substr(rank, reason.find(" ->") - rank) + condition);
        continue;
      }
      if (condition.empty()) condition = reason.substr(std::min(reason.find(" after "), reason.size()));
      edges += "  " + boxOf(from) + " -> " + boxOf(transition.to) + " [label=" + quoted(condition) +
               (m_States[from].first ? ", ltail=cluster" + std::to_string(from) : "") +
               (m_States[transition.to].first ? ", lhead=cluster" + std::to_string(transition.to) : "") + "];\n";
    }
  // A lambda can't call itself by name, so it is handed to itself as `self`.
  auto draw = [&](auto& self, size_t state) -> void {
    std::vector<std::string> lines = m_States[state].lines;
    lines.insert(lines.begin(), entries[state].begin(), entries[state].end());
    // The state to start in gets a thicker border. For outermost states the parent is state 0, the
    // graph itself.
    bool isFirst = m_States[m_States[state].parent].first == state;
    if (!m_States[state].first) {
      text += "  s" + std::to_string(state) + " [" + label(m_States[state].name, lines) +
              (isFirst ? ", penwidth=2" : "") + "];\n";
      return;
    }
    text += "  subgraph cluster" + std::to_string(state) +
            " {\n  style=\"rounded\"; color=\"#8899bb\"; penwidth=" + (isFirst ? "2" : "1") + "; " +
            label(m_States[state].name, lines) + ";\n";
    // Relies on inner states having higher numbers than their parent. Deeper ones are left to the
    // recursion.
    for (size_t inner = state + 1; inner < m_States.size(); inner++)
      if (m_States[inner].parent == state) self(self, inner);
    text += "  }\n";
  };
  // Starts at 1 because state 0 has parent 0 as well and would be drawn as a state.
  for (size_t state = 1; state < m_States.size(); state++)
    if (!m_States[state].parent) draw(draw, state);
  return text + edges + "}\n";
}
