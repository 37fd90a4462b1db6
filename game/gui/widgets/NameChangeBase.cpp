#include "game/gui/widgets/NameChangeBase.h"

#include "engine/core/Utf8.h"

namespace QV::Gui {

COMPONENT(NameChangeBase)

void NameChangeBase::Construct(LocalizationModule& localization) {
  m_FontPreloadManager.emplace(localization);
  m_FontPreloadManager->InitAllowedNameCharacters();
}

std::string NameChangeBase::IsNameOk(const std::string& newName) const {
  auto isGap = [](char a, char b) { return (a == ' ' || a == '_') && (b == ' ' || b == '_'); };
  if (!m_FontPreloadManager->ContainOnlyAllowedCharacters(newName))
    return translated("ID_YouHaveUsedUnsupportedCharacters");
  if (newName.starts_with(' ')) return translated("ID_NameCantBeginWithSpace");
  if (std::ranges::adjacent_find(newName, isGap) != newName.end()) return translated("ID_NameWrongSpaces");
  if (int(characters(newName).size()) < m_Length.least) return translated("ID_NameNotEnoughCharacters", m_Length.least);
  return "";
}

std::string NameChangeBase::withoutEnd(const std::string& text) {
  const size_t last = text.find_last_not_of(' ');
  return last == std::string::npos ? text : text.substr(0, last + 1);
}

}  // namespace QV::Gui
