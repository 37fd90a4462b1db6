/*
 * Checks a clan's name while it is written, shows what is wrong with it, and tells the window
 * around it after each check.
 */
#include "game/gui/clans/office/ClanNameFieldGui.h"

#include "engine/interface/TextField.h"
#include "framework/server/ServerError.h"

namespace QV::Gui::Clan {

COMPONENT(ClanNameFieldGui)

void ClanNameFieldGui::FirstInitialize() {
  m_InputField->setMostCharacters(m_Length.most);
  m_InputField->changed.add(this, [this] { update(); });
}

void ClanNameFieldGui::ConnectEvents() {
  // That a name is taken comes from the server, after the name was sent. The next edit runs
  // update, which replaces this issue.
  hear<NameAlreadyTakenServerError>([this](auto&) { setIssue(translated("ID_ClanNameAlreadyExists")); });
}

void ClanNameFieldGui::show(const std::string& name) {
  m_OriginalValue = name;
  m_InputField->setText(name);
  update();
}

void ClanNameFieldGui::update() {
  m_FontPreloadManager->AddText(m_InputField->text());
  m_FontPreloadManager->Commit();
  m_Value = withoutEnd(m_InputField->text());
  m_Count->setText(NumberFormatting::Format(m_InputField->characterCount()) + "/" +
                   NumberFormatting::Format(m_Length.most));
  // An empty field is no issue, so it shows the permitted length in the dim colour; isReady
  // refuses it all the same.
  setIssue(m_Value.empty() ? "" : IsNameOk(m_Value));
}
void ClanNameFieldGui::setIssue(const std::string& issue) {
  m_ChangeIssue = issue;
  m_InfoText->setText(m_Value.empty() ? translated("ID_XToYCharacters", m_Length.least, m_Length.most) : issue);
  m_InfoText->setColor(*paletteColor(issue.empty() ? "dim" : "enemy"));
  m_InputField->get<Image>()->setEdgeColor(issue.empty() ? Color{1, 1, 1, 0.25f} : *paletteColor("enemy"));
  // Raised even if the issue is the same as before, because isReady also depends on m_Value.
  changed();
}

}  // namespace QV::Gui::Clan
