/*
 * Turns indented text into trees of TreeNode, in one pass and without knowing what the names and
 * values mean. The reader keeps a stack of the objects that may still get children; a line that is
 * indented no deeper than an open object closes it and hands it to its parent, or to the roots.
 * Functions further down report a mistake by throwing, and read() catches it for each line, passes
 * it on and continues with the next line.
 */
#include "engine/core/Tree.h"

#include <stdexcept>

namespace engine {
namespace {

class Reader {
 public:
  Reader(std::string_view text, const TreeMistake& mistake) : m_Text(text), m_Mistake(mistake) {}

  std::vector<TreeNode> read() {
    while (m_At < m_Text.size()) {
      // Remembered because a value in brackets may run over several lines; the mistake is reported
      // where the object's line began.
      int line = m_Line;
      try {
        readLine();
      } catch (const std::runtime_error& e) {
        m_Mistake(line, e.what());
        skipLine();
      }
    }
    while (!m_Open.empty()) close();
    return std::move(m_Roots);
  }

 private:
  // An object whose children may still follow. From the bottom of the stack to its top, the
  // indents strictly grow.
  struct Open {
    int indent;
    TreeNode node;
  };

  // The end of the text looks like the end of a line, so a last line without a line break needs no
  // case of its own.
  char peek() const { return m_At < m_Text.size() ? m_Text[m_At] : '\n'; }
  char take() {
    char c = peek();
    if (m_At < m_Text.size()) m_At++;
    if (c == '\n') m_Line++;
    return c;
  }
  // Only a # before white space or the end starts a comment, so that a color such as #fff remains
  // a value.
  bool atComment() const {
    return peek() == '#' && (m_At + 1 >= m_Text.size() || std::isspace((unsigned char)m_Text[m_At + 1]));
  }
  void skipBlanks() {
    while (peek() == ' ' || peek() == '\r') m_At++;
    if (peek() == '\t') throw std::runtime_error("tabs don't show how deep a line is; use blanks");
    if (atComment())
      while (peek() != '\n') m_At++;
  }
  void skipLine() {
    while (m_At < m_Text.size() && take() != '\n') {
    }
  }

  void close() {
    // Moved out before pop_back() destroys it; only then is the new last element the parent.
    TreeNode node = std::move(m_Open.back().node);
    m_Open.pop_back();
    auto& siblings = m_Open.empty() ? m_Roots : m_Open.back().node.children;
    int count = 1;
    if (size_t star = node.name.find('*'); star != node.name.npos) {
      // Star*2 becomes two nodes called Star, each with all the children. A count that is no
      // number or is below 1 gives one, and 5000 gives 1000.
      count = std::clamp(std::atoi(node.name.c_str() + star + 1), 1, 1000);
      node.name.resize(star);
    }
    siblings.insert(siblings.end(), size_t(count), node);
  }

  void readLine() {
    size_t start = m_At;
    skipBlanks();
    // A comment is skipped and counted here as well, but then the line is at its end and the
    // number isn't used.
    int indent = int(m_At - start);
    if (peek() == '\n') {
      take();
      return;
    }
    if (peek() == '+') {  // the line continues the object above
      if (m_Open.empty()) throw std::runtime_error("there is no object above to go on with");
      return readWords(m_Open.back().node);
    }
    while (!m_Open.empty() && m_Open.back().indent >= indent) close();
    // What is still open now has a smaller indent, so its last element is the parent. With 0, 2
    // and 4 open, a line at 2 closes the last two.
    m_Open.push_back({indent, {}});
    TreeNode& node = m_Open.back().node;  // kept even if its line has a mistake, as other objects lie below it
    node.line = m_Line;
    node.name = readWord(" \r\n");
    if (node.name.find_first_of("=\"{}[]") != node.name.npos || node.name.starts_with('#'))
      throw std::runtime_error("a line begins with the name of an object, not with " + node.name);
    readWords(node);
  }

  void readWords(TreeNode& node) {
    for (skipBlanks(); peek() != '\n'; skipBlanks()) {
      if (peek() == '+') {
        take();
        continue;
      }
      int line = m_Line;
      Value value = readValue(" \r\n=");
      std::string key;
      if (peek() == '=') {
        take();
        key = value.text;
        // Here = doesn't end the word, so a value may contain it.
        value = readValue(" \r\n");
      } else if (value.kind == Value::Kind::Text) {
        key = "text";
      }
      // Added one by one, so the words before a mistake in the line are kept. A plain word without
      // = has an empty key.
      node.words.push_back({key, std::move(value), line});
    }
    take();
  }

  std::string readWord(std::string_view ends) {
    std::string word;
    while (m_At < m_Text.size() && ends.find(peek()) == ends.npos) word += take();
    if (word.empty())
      throw std::runtime_error(std::string("expects a value, not ") +
                               (peek() == '\n' ? "the end of the line" : std::string(1, peek())));
    return word;
  }

  Value readValue(std::string_view ends) {
    if (peek() == '"') return {Value::Kind::Text, readText(), {}, {}};
    if (peek() != '{' && peek() != '[') return {Value::Kind::Word, readWord(ends), {}, {}};
    Value value;
    char end = take() == '{' ? '}' : ']';
    value.kind = end == '}' ? Value::Kind::Record : Value::Kind::List;
    while (true) {
      // Crosses as many line ends as there are before the next item.
      for (skipBlanks(); peek() == '\n'; skipBlanks()) {
        if (!goesOnBelow(end)) throw std::runtime_error(std::string("a bracket is open: '") + end + "' is missing");
        take();
      }
      if (peek() == end) break;
      if (end == ']') {
        value.items.push_back(readValue(" \r\n]"));
        continue;
      }
      std::string name = readWord(" \r\n=}");
      if (take() != '=') throw std::runtime_error("expects " + name + "=value in a record");
      value.members.push_back({name, readValue(" \r\n}")});
    }
    take();
    return value;
  }

  // Called at the end of a line inside brackets: whether the next line still belongs to them, as it is indented deeper
  // than the object's line or is the closing bracket. So a forgotten bracket costs one line, not the rest of the file.
  bool goesOnBelow(char end) const {
    // Skips empty lines, so that `line` ends up at the start of the next line with content. After
    // BuyButton at indent 2, a Frame at 2 isn't deeper, so the bracket counts as forgotten. At the
    // end of the text the result is false, which ends the loop in readValue().
    size_t line = m_At + 1, at = line;
    while (at < m_Text.size() && std::isspace((unsigned char)m_Text[at]))
      if (m_Text[at++] == '\n') line = at;
    return at < m_Text.size() && (m_Text[at] == end || int(at - line) > m_Open.back().indent);
  }

  std::string readText() {
    std::string text;
    take();
    while (peek() != '"') {
      if (peek() == '\n') throw std::runtime_error("a text has no closing quote");
      char c = take();
      // \n gives a line break; another character after a backslash stands for itself, so \" puts a
      // quote into the text.
      if (c == '\\') c = take() == 'n' ? '\n' : m_Text[m_At - 1];
      text += c;
    }
    take();
    return text;
  }

  // Neither the text nor the function is owned; both must outlive the reader.
  std::string_view m_Text;
  const TreeMistake& m_Mistake;
  size_t m_At = 0;
  int m_Line = 1;
  std::vector<Open> m_Open;
  std::vector<TreeNode> m_Roots;
};

}  // namespace

std::vector<TreeNode> parseTree(std::string_view text, const TreeMistake& mistake) {
  return Reader(text, mistake).read();
}

}  // namespace engine
