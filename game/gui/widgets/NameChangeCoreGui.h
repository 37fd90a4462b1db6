#pragma once
// A field in which a player writes his name. It says at once what is wrong with the name.

#include "game/gui/widgets/NameChangeBase.h"

namespace engine {
class TextField;
}

namespace Corvane::Core {
class ServerModule;
}

namespace QV::Meta {
class PlayerManager;
}

namespace QV::Gui {

class NameChangeCoreGui : public NameChangeBase {
 public:
  NEEDS(m_PlayerManager, m_ServerModule)
  void FirstInitialize() override;
  void Initialize() override;
  void change();  // called by the button

  Event<> Continue;  // the player has a name now
  FIELDS(m_InputField, m_NameInfoText, m_CharCountInfoText, m_ChangeButton, m_NeedChange)

 private:
  void OnUpdateNickname();
  void showCount(int count);

  Ref<TextField> m_InputField;
  Ref<Label> m_NameInfoText, m_CharCountInfoText;
  Ref<Group> m_ChangeButton;
  bool m_NeedChange = false;  // the player must choose another name than his present one

  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<ServerModule> m_ServerModule;
  std::string m_RequestedNickname, m_ChangeIssue;
};

}  // namespace QV::Gui
