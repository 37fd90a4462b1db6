#include "game/gui/widgets/PlayerRowGui.h"

#include "framework/gui/WindowKit.h"
#include "game/flow/events/OpenProfile.h"
#include "game/requests/PlayerCards.h"

namespace QV::Gui {

COMPONENT(PlayerRowGui)
OPERATION(PlayerRowGui, press)

void PlayerRowGui::show(const Card& player) {
  m_PlayerId = player.playerId;
  m_Face->Initialize(player.icon);
  m_Name->setText(player.name);
  m_Level->setText(NumberFormatting::Format(player.level));
  m_Flag->Initialize(player.flag);
  m_Title->Initialize(player.title);
}

void PlayerRowGui::showActivity(int64_t seconds, bool isInBattle) {
  using Meta::FriendDataBase;
  if (seconds >= (isInBattle ? FriendDataBase::IN_BATTLE_WITHIN : FriendDataBase::ONLINE_WITHIN))
    return showStatus(
        m_Localization->LocalizeFormat("ID_XTimeAgo", NumberFormatting::FormatTime(int(seconds), *m_Localization)),
        *paletteColor("dim"));
  showStatus(m_Localization->Localize(isInBattle ? "ID_InBattle" : "ID_Online"),
             *paletteColor(isInBattle ? "reward" : "good"));
}
void PlayerRowGui::showStatus(const std::string& text, Color color) {
  m_Status->setText(text);
  m_Dot->object().setActive(!text.empty());
  m_Dot->setColor(color);
  arrange();
}

// The player's name, title and status: as many lines as there are, in the middle of the row.
void PlayerRowGui::arrange() {
  constexpr float FIRST[] = {0, 28, 38};  // height of the name above the middle, with one, two or three lines
  const bool hasTitle = m_Title->shown(), hasStatus = !m_Status->text().empty();
  const float first = FIRST[hasTitle + hasStatus];
  const auto place = [](engine::Component& part, float y) {
    Rect& rect = *part.object().rect();
    rect.setAnchoredPosition({rect.anchoredPosition().x, y});
  };
  place(*m_Name, first);
  place(*m_Title, hasStatus ? 0 : -first);
  place(*m_Dot, -first);
  place(*m_Status, -first);
}

void PlayerRowGui::press() { m_EventAggregator->Publish(Events::OpenProfile{m_PlayerId}); }

}  // namespace QV::Gui
