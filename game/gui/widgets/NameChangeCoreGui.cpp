#include "game/gui/widgets/NameChangeCoreGui.h"

#include "engine/core/Utf8.h"
#include "engine/interface/TextField.h"
#include "framework/presets/ColorPreset.h"
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/HeroRequests.h"

namespace QV::Gui {

COMPONENT(NameChangeCoreGui)
OPERATION(NameChangeCoreGui, change)

void NameChangeCoreGui::FirstInitialize() {
  m_InputField->setMostCharacters(m_Length.most);
  m_InputField->changed.add(this, [this] { OnUpdateNickname(); });
  m_InputField->submitted.add(this, [this] { m_ChangeButton->object().below<Button>()->click(); });
}

void NameChangeCoreGui::Initialize() {
  m_InputField->setText(m_PlayerManager->data.playerName());
  OnUpdateNickname();
  m_NameInfoText->setText("");  // the player has done nothing wrong yet
}

void NameChangeCoreGui::OnUpdateNickname() {
  m_FontPreloadManager->AddText(m_InputField->text());
  m_FontPreloadManager->Commit();
  m_RequestedNickname = withoutEnd(m_InputField->text());
  m_ChangeIssue = IsNameOk(m_RequestedNickname);
  const bool isOwn = m_ChangeIssue.empty() && m_NeedChange && m_RequestedNickname == m_PlayerManager->data.playerName();
  if (isOwn) m_ChangeIssue = translated("ID_NameAlreadyUsingThisName");
  m_NameInfoText->setColor(isOwn ? Graphic::ColorPreset::get().lightGreen : *paletteColor("enemy"));
  m_NameInfoText->setText(m_ChangeIssue);
  m_ChangeButton->setAlpha(m_ChangeIssue.empty() ? 1 : 0.6f);
  showCount(int(characters(m_RequestedNickname).size()));
}

void NameChangeCoreGui::showCount(int count) {
  m_CharCountInfoText->setText(NumberFormatting::Format(count) + " / " + NumberFormatting::Format(m_Length.most));
  m_CharCountInfoText->setColor(*paletteColor(count < m_Length.least ? "enemy" : "white"));
}

void NameChangeCoreGui::change() {
  if (!m_ChangeIssue.empty()) {
    m_NameInfoText->setText(m_ChangeIssue);
    m_NameInfoText->object().setLocalScale(Vector3::one());
    scaleTo(m_NameInfoText->object(), 1.26f, 0.24f).ease(Ease::OutCubic).loops(2, Tween::Loop::BackAndForth);
    return;
  }
  m_ServerModule->BufferAction(Server::ChangePlayerNameCommand(Server::PLAYER_NAME_PRICE, m_RequestedNickname));
  m_PlayerManager->data.ChangePlayerName(m_RequestedNickname);
  Continue();
}

}  // namespace QV::Gui
