#include "game/gui/widgets/NameChangeCoreGui.h"

#include "engine/interface/TextField.h"
#include "framework/core/Unicode.h"
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/HeroRequests.h"

namespace QV::Gui {

COMPONENT(NameChangeCoreGui)
OPERATION(NameChangeCoreGui, change)

static constexpr int LEAST_CHARACTERS = 3, MOST_CHARACTERS = 12;

static std::string withoutEnd(const std::string& text) {  // blanks that he hasn't gone on after
  const size_t last = text.find_last_not_of(' ');
  return last == std::string::npos ? text : text.substr(0, last + 1);
}

void NameChangeCoreGui::Construct(Meta::PlayerManager& player, ServerModule& server) {
  m_PlayerManager = &player;
  m_ServerModule = &server;
}

void NameChangeCoreGui::FirstInitialize() {
  m_FontPreloadManager.emplace(*m_Localization);
  m_FontPreloadManager->InitAllowedNameCharacters();
  m_InputField->setMostCharacters(MOST_CHARACTERS);
  m_InputField->changed.add(this, [this] { OnUpdateNickname(); });
}

void NameChangeCoreGui::Initialize() {
  m_InputField->setText(m_PlayerManager->data.playerName());
  OnUpdateNickname();
  m_NameInfoText->setText("");  // he has done nothing wrong yet
}

std::string NameChangeCoreGui::IsNameOk(const std::string& newName) const {
  auto isGap = [](char a, char b) { return (a == ' ' || a == '_') && (b == ' ' || b == '_'); };
  if (!m_FontPreloadManager->ContainOnlyAllowedCharacters(newName)) return Text("ID_YouHaveUsedUnsupportedCharacters");
  if (newName.starts_with(' ')) return Text("ID_NameCantBeginWithSpace");
  if (std::ranges::adjacent_find(newName, isGap) != newName.end()) return Text("ID_NameWrongSpaces");
  if (int(characters(newName).size()) < LEAST_CHARACTERS) return Text("ID_NameNotEnoughCharacters", LEAST_CHARACTERS);
  return "";
}

void NameChangeCoreGui::OnUpdateNickname() {
  m_FontPreloadManager->AddText(m_InputField->text());
  m_FontPreloadManager->Commit();
  m_RequestedNickname = withoutEnd(m_InputField->text());
  m_ChangeIssue = IsNameOk(m_RequestedNickname);
  if (m_ChangeIssue.empty() && m_NeedChange && m_RequestedNickname == m_PlayerManager->data.playerName())
    m_ChangeIssue = Text("ID_NameAlreadyUsingThisName");
  m_NameInfoText->setText(m_ChangeIssue);
  m_ChangeButton->setAlpha(m_ChangeIssue.empty() ? 1 : 0.6f);
  showCount(int(characters(m_RequestedNickname).size()));
}

void NameChangeCoreGui::showCount(int count) {
  m_CharCountInfoText->setText(NumberFormatting::Format(count) + " / " + NumberFormatting::Format(MOST_CHARACTERS));
  m_CharCountInfoText->setColor(*paletteColor(count < LEAST_CHARACTERS ? "enemy" : "white"));
}

void NameChangeCoreGui::change() {
  if (!m_ChangeIssue.empty()) {
    m_NameInfoText->object().setLocalScale(Vector3::one());
    scaleTo(m_NameInfoText->object(), 1.26f, 0.24f).ease(Ease::OutCubic).loops(2, Tween::Loop::BackAndForth);
    return;
  }
  m_ServerModule->BufferAction(Server::ChangePlayerNameCommand(0, m_RequestedNickname));
  m_PlayerManager->data.ChangePlayerName(m_RequestedNickname);
  Continue();
}

}  // namespace QV::Gui
