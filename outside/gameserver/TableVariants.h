#pragma once
// Some players try other numbers: each folder in content/variants is a variant of the design tables, whose sheets take
// the place of those in content/Configurations. "base" has none.

#include <set>

#include "framework/content/ConfigurationsModule.h"

class TableVariant {
 public:
  explicit TableVariant(std::string folder);           // empty: base
  static TableVariant* find(const std::string& name);  // none: there is no such variant

  bool hasOwn(const std::string& sheet) const { return m_Own.contains(sheet); }
  std::string pathOf(const std::string& sheet) const;
  // Never that of another variant, so that a client's next start takes the sheet that it was sent, not its build's.
  int64_t versionOf(const ConfigurationsData::ConfigInfo& sheet) const;

  ConfigurationsModule tables{"content/Configurations"};

 private:
  std::string m_Folder;
  std::set<std::string> m_Own;
};

// What a request is answered with are the tables of the client that sent it: it shows their prices.
void answerWithTablesOf(const std::string& variant);
ConfigurationsModule& designTables();
