#pragma once
#include <unordered_set>

#include "engine/core/Task.h"

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV {

// Prepares the characters of texts that players wrote: names, chat, clans. Code that shows such texts adds them all,
// then commits once.
class FontPreloadManager : public engine::Referable {
 public:
  explicit FontPreloadManager(Corvane::Core::LocalizationModule& module);
  void AddText(std::string_view text);
  void Commit();

  void InitAllowedNameCharacters();  // from content/Settings/AllowedCharacters.txt
  void ClearAllowedNameCharacters() { m_NameAllowed = {}; }
  bool ContainOnlyAllowedCharacters(std::string_view text) const;

 private:
  engine::Task<> commitWhenReady(std::string text);
  engine::Ref<Corvane::Core::LocalizationModule> m_LocalizationModule;
  std::u32string m_CharsToPreload;
  std::unordered_set<char32_t> m_Registered;  // all that were ever added
  std::vector<bool> m_NameAllowed;            // by character; empty: not read yet
};

}  // namespace QV
