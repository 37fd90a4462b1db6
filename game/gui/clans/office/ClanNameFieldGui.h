#pragma once
#include "game/gui/widgets/NameChangeBase.h"

namespace engine {
class TextField;
}

namespace QV::Gui::Clan {

// A field in which a clan's name is written; in a template: `Name clan-name-field`. The window around it enables its
// own button once isReady() tells that the name is new and allowed.
class ClanNameFieldGui : public NameChangeBase {
 public:
  ClanNameFieldGui() { m_Length = Server::CLAN_NAME; }
  void FirstInitialize() override;
  void ConnectEvents() override;
  void show(const std::string& name);  // empty: the clan has no name yet
  const std::string& value() const { return m_Value; }
  const std::string& originalValue() const { return m_OriginalValue; }
  engine::Event<> changed;
  bool isReady() const { return m_ChangeIssue.empty() && !m_Value.empty() && m_Value != m_OriginalValue; }
  FIELDS(m_InputField, m_InfoText, m_Count)

 private:
  void update();
  void setIssue(const std::string& issue);
  Ref<TextField> m_InputField;
  Ref<Label> m_InfoText, m_Count;
  std::string m_Value, m_OriginalValue, m_ChangeIssue;
};

}  // namespace QV::Gui::Clan
