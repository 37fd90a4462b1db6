/*
 * Fills the signs that praise an offer: a coloured word, a burst with a percentage, and the text
 * on a pass's strip. The first two switch their own object off when there is nothing to say.
 */
#include "game/gui/widgets/ShopTagGui.h"

#include "game/progression/calendars/CalendarRecords.h"

namespace QV::Gui {

COMPONENT(ShopTagGui)
COMPONENT(ShopValueHexaPartGui)

void ShopTagGui::Initialize(ShopTag tag) {
  // ShopTag::None has no row here: the loop below then changes nothing, and the old word stays on
  // the hidden object.
  static constexpr struct {
    ShopTag tag;
    const char *text, *color, *ink;
  } ALL[] = {{ShopTag::Sale, "ID_Sale", "enemy", "white"},
             {ShopTag::Free, "ID_Free", "action", "ink"},
             {ShopTag::Popular, "ID_Popular", "white", "ink"},
             {ShopTag::BestValue, "ID_BestValue", "white", "ink"}};
  object().setActive(tag != ShopTag::None);
  for (const auto& each : ALL) {
    if (each.tag != tag) continue;
    get<Label>()->setText(translated(each.text));
    get<Label>()->setColor(*paletteColor(each.ink));
    get<Image>()->setColor(*paletteColor(each.color));
  }
}

void ShopValueHexaPartGui::show(int percent, bool isGreen) {
  constexpr int SHINES_FROM = 1000;
  const bool isEarly = percent == Meta::RuningCalendar::EARLY_UNLOCK;
  object().setActive(percent > 0 || isEarly);
  // The shine goes before green: 1000 with isGreen still gets "value-burst-shining", while 999
  // gets "value-burst-green".
  m_Burst->setSprite(percent >= SHINES_FROM ? "value-burst-shining" : isGreen ? "value-burst-green" : "value-burst");
  m_Text->setText(isEarly ? translated("ID_EarlyUnlock")
                          : translated("ID_XValue", "<size=150%>" + NumberFormatting::Format(percent) + "%</size>\n"));
}

std::string passSign(int percent, const LocalizationModule& texts) {
  return percent > 0 ? texts.LocalizeFormat("ID_XValue", NumberFormatting::Format(percent) + "%")
                     : "<size=200%><icon=gift></size>";
}

}  // namespace QV::Gui
