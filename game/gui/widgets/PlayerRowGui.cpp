#include "game/gui/widgets/PlayerRowGui.h"

#include "framework/gui/WindowKit.h"
#include "game/flow/events/OpenProfile.h"

namespace QV::Gui {

COMPONENT(PlayerRowGui)
OPERATION(PlayerRowGui, press)

void PlayerRowGui::show(const std::string& playerId, const std::string& name, int iconId, int level) {
  m_PlayerId = playerId;
  m_Face->Initialize(iconId);
  m_Name->setText(name);
  m_Level->setText(NumberFormatting::Format(level));
}

void PlayerRowGui::showActivity(int64_t seconds, bool isInBattle) {
  constexpr int64_t ONLINE = 300, IN_BATTLE = 600;  // a battle is longer than what one hears of him meanwhile
  if (seconds >= (isInBattle ? IN_BATTLE : ONLINE))
    return showStatus(
        m_Localization->LocalizeFormat("ID_XTimeAgo", NumberFormatting::FormatTimeShort(int(seconds), *m_Localization)),
        *paletteColor("dim"));
  showStatus(m_Localization->Localize(isInBattle ? "ID_InBattle" : "ID_Online"),
             *paletteColor(isInBattle ? "reward" : "good"));
}
void PlayerRowGui::showStatus(const std::string& text, Color color) {
  m_Status->setText(text);
  m_Dot->object().setActive(!text.empty());
  m_Dot->setColor(color);
}

void PlayerRowGui::press() { m_EventAggregator->Publish(Events::OpenProfile{m_PlayerId}); }

}  // namespace QV::Gui
