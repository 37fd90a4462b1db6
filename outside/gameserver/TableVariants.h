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
  // A sheet's version is that of its last import, if it hasn't changed since. Otherwise it is computed from the sheet's
  // content, so that a price can be changed by hand without a new number. From its next start on, a client then uses
  // the sheet that it was sent, not its build's.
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
