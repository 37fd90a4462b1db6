#include "game/flow/events/OpenLiveEvents.h"
#include "game/gui/events/EventHeadGui.h"
#include "game/gui/events/EventLadderGui.h"
#include "game/gui/events/ToWRulesDialog.h"
#include "game/gui/events/TokenShopGui.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/HeroBustGui.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/progression/calendars/CalendarsManager.h"

namespace QV::Gui {

// The window of the hero of the week: how much more experience he gains, and the rewards that the player earns with
// points.
class HotWDialog : public GUIDialog {
 public:
  NEEDS(m_HeroOfTheWeekManager, m_CalendarsManager, m_Rules)
  void ShowFor(const Events::OpenHeroOfTheWeek&) { ShowDialog(); }

  void Initialize() override {
    Meta::HeroOfTheWeekManager& week = *m_HeroOfTheWeekManager;
    if (!week.hero()) return;
    const Meta::PlayerLegend& hero = *week.hero();
    m_Model->show(HeroLook::of(hero));
    m_Title->setText(hero.name());
    m_XpTimes->setText(translated("ID_XxNumber", NumberFormatting::FormatFloatRound1(week.multiplier())) + "\nXP");
    m_Description->setText(
        translated("ID_HotWDescriptionXY", hero.name(), NumberFormatting::FormatPercent(week.multiplier() - 1)));
    m_Head->show(week);
    m_Left->Initialize([this] { return m_HeroOfTheWeekManager->secondsToEnd(); });
    m_Points->setText(NumberFormatting::Format(week.currentPoints()));
    const auto calendars = m_CalendarsManager->GetAllActiveCalendars();
    m_GetHero->setActive(std::ranges::any_of(
        calendars, [&](const auto* calendar) { return calendar->calendarId == week.calendarId(); }));
    m_GetHero->get<Label>()->setText(translated("ID_GetXHero", hero.name()));
    m_Tokens->show(week.currency());
    m_Shop->setActive(!week.groups().empty());
    m_ShopBadge->setActive(week.NeedShowShopRedBadge());
    m_Ladder->show(week);
    week.SetHotWSeen();
  }
  void ConnectEvents() override {
    refreshOn<Events::LiveEventsChanged, Events::CalendarsChanged>();
    hear<Events::HotwExpired>([this](auto&) { HideDialog(); });
  }
  void showRules() { m_Rules->ShowFor(*m_HeroOfTheWeekManager); }
  void showHero() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenHeroDetails{m_HeroOfTheWeekManager->hero()});
  }
  void openCalendar() { m_EventAggregator->Publish(Events::OpenCalendar{m_HeroOfTheWeekManager->calendarId()}); }
  void showShop() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenHeroOfTheWeekShop{});
  }
  FIELDS(m_Head, m_Model, m_XpTimes, m_Title, m_Description, m_Left, m_GetHero, m_Points, m_Tokens, m_Shop, m_ShopBadge,
         m_Ladder)

 private:
  Ref<Meta::HeroOfTheWeekManager> m_HeroOfTheWeekManager;
  Ref<Meta::CalendarsManager> m_CalendarsManager;
  GUIReference<ToWRulesDialog> m_Rules;
  Ref<EventHeadGui> m_Head;
  Ref<HeroImage> m_Model;
  Ref<Label> m_XpTimes, m_Title, m_Description, m_Points;
  Ref<TimeUpdater> m_Left;
  Ref<TokensBoxGui> m_Tokens;
  Ref<Object> m_GetHero, m_Shop, m_ShopBadge;
  Ref<EventLadderGui> m_Ladder;
};
COMPONENT(HotWDialog)
OPERATION(HotWDialog, showRules)
OPERATION(HotWDialog, showHero)
OPERATION(HotWDialog, openCalendar)
OPERATION(HotWDialog, showShop)
OPENED_BY(HotWDialog, Events::OpenHeroOfTheWeek)

// The shop where the tokens of the hero of the week are spent. Closing it leads back to his dialog.
class HotWShopDialog : public GUIDialog, public Meta::IEndsAtMidnight {
 public:
  NEEDS(m_HeroOfTheWeekManager)
  void ShowFor(const Events::OpenHeroOfTheWeekShop&) { ShowDialog(); }

  void Initialize() override {
    Meta::HeroOfTheWeekManager& week = *m_HeroOfTheWeekManager;
    if (!week.hero()) return;
    m_Behind->setPicture(week.backgroundTexture());
    m_Face->show(week.hero()->skinName());
    m_TopDescription->setText(translated("ID_HuntDownXToCollectTokens", week.hero()->name()));
    m_Left->Initialize([this] { return m_HeroOfTheWeekManager->secondsToEnd(); });
    m_Tokens->show(week.currency());
    m_Shop->show(week);
    week.SetShopSeen();
  }
  void ConnectEvents() override {
    refreshOn<Events::LiveEventsChanged, Events::HeroCardsGained>();
    hear<Events::HotwExpired>([this](auto&) { HideDialog(); });
  }
  void OnBack() override {
    GUIDialog::OnBack();
    m_EventAggregator->Publish(Events::OpenHeroOfTheWeek{});
  }
  FIELDS(m_Behind, m_Face, m_TopDescription, m_Left, m_Tokens, m_Shop)

 private:
  Ref<Meta::HeroOfTheWeekManager> m_HeroOfTheWeekManager;
  Ref<RemoteImage> m_Behind;
  Ref<HeroBustGui> m_Face;
  Ref<Label> m_TopDescription;
  Ref<TimeUpdater> m_Left;
  Ref<TokensBoxGui> m_Tokens;
  Ref<TokenShopGui> m_Shop;
};
COMPONENT(HotWShopDialog)
OPENED_BY(HotWShopDialog, Events::OpenHeroOfTheWeekShop)

}  // namespace QV::Gui
