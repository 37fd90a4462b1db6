#pragma once
// Some players get other tables, for a trial: each folder in content/variants is a variant of the design tables, whose
// sheets take the place of those in content/Configurations. The variant "base" has no folder.

#include <set>

#include "framework/content/ConfigurationsModule.h"

class TableVariant {
 public:
  explicit TableVariant(std::string folder);           // an empty folder stands for the variant "base"
  static TableVariant* find(const std::string& name);  // none: there is no such variant

  bool hasOwn(const std::string& sheet) const { return m_Own.contains(sheet); }
  std::string pathOf(const std::string& sheet) const;
  // The number of the sheet's last import, or, if it was changed by hand since, a number computed from its content.
  // Computed ones are higher than any import's: so a client that has downloaded such a sheet goes on using it after a
  // restart, in place of the one in its build.
  int64_t versionOf(const ConfigurationsData::ConfigInfo& sheet) const;
  int64_t version() const;  // of all sheets together
  static bool isImported(int64_t version);

  mutable ConfigurationsModule tables{"content/Configurations"};  // they are loaded when they are asked for

 private:
  std::string m_Folder;
  std::set<std::string> m_Own;
};

// From now on, designTables() returns the tables of that variant. So each request is answered by the tables of the
// client that sent it, whose prices the player sees.
void answerWithTablesOf(const std::string& variant);
ConfigurationsModule& designTables();
