#pragma once
// Builds one line of the log from pieces, some of them coloured where the log can show colours:
//
//   LogBuilder::New("Shop").Append("no offer ").Append(id, {1, 0, 0, 1}).PublishAsWarning();

#include "engine/core/Log.h"
#include "engine/core/Vector.h"

namespace Corvane::Core {

class LogBuilder {
 public:
  static LogBuilder New(std::string_view label, bool isTag = true);  // isTag: the label is written as #Shop#

  LogBuilder& Append(std::string_view text);
  LogBuilder& Append(std::string_view text, engine::Color color);
  LogBuilder& AppendLine() { return Append("\n"); }
  LogBuilder& AppendLine(std::string_view text) { return Append(text).AppendLine(); }
  LogBuilder& AppendLine(std::string_view text, engine::Color color) { return Append(text, color).AppendLine(); }

  void PublishAsError() const { engine::logError(m_Text); }
  void PublishAsWarning() const { engine::logWarning(m_Text); }
  void PublishAsInfo() const { engine::logInfo(m_Text); }

 private:
  std::string m_Text;
};

std::string hexDigits(engine::Color color, bool withAlpha);  // with alpha "FF0000FF", without "FF0000"

}  // namespace Corvane::Core
