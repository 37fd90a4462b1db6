#include "engine/core/Engine.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/progression/SeasonPassManager.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

// Leads to a part of the shop, and tells what is free or new there, or how long a sale goes on.
class ShopCaterogyGui : public GUIElement {
 public:
  using Sections = std::vector<ShopSectionGui*>;
  void show(const Sections& sections) {
    object().setActive(!sections.empty());
    auto any = [&](ShopTag tag) { return std::ranges::find(sections, tag, &ShopSectionGui::tag) != sections.end(); };
    const auto longest = std::ranges::max_element(sections, {}, &ShopSectionGui::secondsOnSale);
    const bool isFree = any(ShopTag::Free),
               isTold = !isFree && longest != sections.end() && (*longest)->secondsOnSale() > 0;
    m_Tag->Initialize(ShopGui::GetTag(isFree, any(ShopTag::Sale) && !isTold));
    m_SaleLeft->object().setActive(isTold);
    if (isTold) m_SaleLeft->Initialize([sale = Ref(*longest)] { return sale->secondsOnSale(); });
    m_News->setActive(!isFree && std::ranges::any_of(sections, &ShopSectionGui::hasNews));
  }
  void setChosen(bool isChosen) {
    m_Chosen->setActive(isChosen);
    get<Label>()->setColor(*paletteColor(isChosen ? "friend" : "dim"));
  }
  FIELDS(m_Tag, m_News, m_Chosen, m_SaleLeft)

 private:
  Ref<ShopTagGui> m_Tag;
  Ref<Object> m_News, m_Chosen;
  Ref<TimeUpdater> m_SaleLeft;
};
COMPONENT(ShopCaterogyGui)

// All that is sold, one section below the other. While the player scrolls, the tab of the section in view is marked.
class ShopScreen : public GUIScreen {
 public:
  void ShowFor(const Events::OpenShop& wanted) {
    const bool isOpen = m_GuiModule->currentScreen.get() == this;
    m_Wanted = wanted.section;
    if (isOpen) return goToSection(wanted.section, JUMP);
    m_ReturnScreen = m_GuiModule->currentScreen;
    ShowScreen();
  }
  void OnBack() override {
    if (m_ReturnScreen) m_GuiModule->ShowScreen(m_ReturnScreen);
    else menu().open("MainScreen");
  }

  void FirstInitialize() override {  // subscribes this late, so that keepPlace() runs after the layouts
    Engine::current().at(Stage::Layout).add(this, [this] {
      if (object().isActive()) keepPlace();
    });
  }
  void onEnabled() override {
    showSections();
    GUIScreen::onEnabled();
    m_IsNew = true;
    m_Seen.clear();
    m_Places.clear();
  }
  void onDisabled() override {
    GUIScreen::onDisabled();
    m_ReturnScreen = nullptr;
    m_Wanted.reset();
  }
  void Initialize() override {
    m_Back->setActive(m_ReturnScreen && m_ReturnScreen->object().name() != "MainScreen");
    for (size_t i = 0; i < m_Tabs.size(); i++) m_Tabs[i]->show(sectionsOf(int(i)));
  }
  void ConnectEvents() override {
    refreshOn<Events::ShopUpdated, Events::ShopTimePass, Events::ShopSectionSeen, Events::TutorialCompletedEvent,
              Events::SeasonPassOfferSeen, Events::LiveEventsChanged>();
  }

  void onFrame() override {
    if (Time::unscaledNow() >= m_LooksAgainAt && showSections()) Initialize();
    if (std::exchange(m_IsNew, false)) {
      m_View->content().object().get<Layout>()->rebuild();
      goToSection(m_Wanted, 0);
    }
    follow();
  }
  void goTo(int tab) {
    if (const auto sections = sectionsOf(tab); !sections.empty()) goToSection(sections.front()->section(), JUMP);
  }
  FIELDS(m_Back, m_View, m_Sight, m_Tabs, m_Sections)

 private:
  static constexpr float JUMP = 0.6f;      // seconds
  static constexpr float SEEN_FROM = 200;  // units of a section that must be in view, or it doesn't count as seen

  using Card = std::pair<const ShopSectionGui*, std::string>;
  struct Extent {
    float top, bottom;  // units below the content's upper edge
  };

  static int tabOf(ShopSection section) {
    return section < ShopSection::DailyDeals ? 0 : std::min(int(section) - int(ShopSection::DailyDeals) + 1, 3);
  }
  ShopCaterogyGui::Sections sectionsOf(int tab) const {
    ShopCaterogyGui::Sections found;
    for (auto& each : m_Sections)
      if (each->object().isSwitchedOn() && tabOf(each->section()) == tab) found.push_back(each.get());
    return found;
  }

  bool showSections() {             // true: a section has come or gone
    constexpr double OFTEN = 0.25;  // seconds
    m_LooksAgainAt = Time::unscaledNow() + OFTEN;
    bool hasChanged = false;
    for (auto& each : m_Sections) {
      const bool isThere = each->isThere();
      hasChanged |= each->object().isSwitchedOn() != isThere;
      each->object().setActive(isThere);
    }
    return hasChanged;
  }

  // A short section comes into the middle, a long one begins at the top. If the wanted one isn't there, the shop's top
  // is shown.
  void goToSection(std::optional<ShopSection> wanted, float seconds) {
    auto found = std::ranges::find_if(
        m_Sections, [&](auto& each) { return each->object().isSwitchedOn() && each->section() == wanted; });
    if (found == m_Sections.end()) return m_View->setPosition({0, 1});
    const Rect& section = *(*found)->object().rect();
    const float height = m_View->object().rect()->size().y;
    if (section.size().y <= height / 2) return m_View->scrollTo(section, seconds);
    m_Sight->setSize({1, height});
    m_Sight->setAnchoredPosition({0, inView(section, section.max().y) - m_View->object().rect()->max().y});
    m_View->scrollTo(*m_Sight, seconds);
  }

  // When cards come or go, the card in the middle of the view stays where it is or, if it has gone, the card next to
  // it. At the shop's top, nothing is kept in place, so that the player sees new cards there.
  void keepPlace() {
    Rect& content = m_View->content();
    const Matrix toContent = content.object().world().inverse();
    const auto placeOf = [&](const Rect& rect, float y) {
      return content.max().y - toContent.point(rect.object().world().point({0, y, 0})).y;
    };
    const Rect& view = *m_View->object().rect();
    const float center = placeOf(view, (view.min().y + view.max().y) / 2);
    const auto before = std::exchange(m_Places, {});
    float nearest = std::numeric_limits<float>::max(), way = 0;
    for (auto& section : m_Sections) {
      if (!section->object().isSwitchedOn()) continue;
      for (const auto& [name, rect] : section->cards()) {
        const Card card{section.get(), name};
        const Extent now = m_Places[card] = {placeOf(*rect, rect->max().y), placeOf(*rect, rect->min().y)};
        const auto known = before.find(card);
        if (known == before.end()) continue;
        const float distance = std::max({known->second.top - center, center - known->second.bottom, 0.f});
        if (distance < nearest) nearest = distance, way = now.top - known->second.top;
      }
    }
    const bool isAtTop = m_View->position().y > 0.999f;
    if (std::abs(way) > 0.5f && !isAtTop) content.setAnchoredPosition(content.anchoredPosition() + Vector2{0, way});
  }

  float inView(const Rect& rect, float y) const {
    return m_View->object().world().inverse().point(rect.object().world().point({0, y, 0})).y;
  }

  // Chooses the tab of the section in the middle of the view; at the shop's top and bottom, that of the first and last
  // one.
  void follow() {
    constexpr float END = 0.02f;
    const Rect& view = *m_View->object().rect();
    const float way = 1 - m_View->position().y, center = (view.min().y + view.max().y) / 2;
    ShopSectionGui *first = nullptr, *middle = nullptr, *last = nullptr;
    for (auto& each : m_Sections) {
      if (!each->object().isSwitchedOn()) continue;
      const Rect& rect = *each->object().rect();
      const float top = inView(rect, rect.max().y), bottom = inView(rect, rect.min().y);
      if (top > view.min().y + SEEN_FROM && bottom < view.max().y - SEEN_FROM && m_Seen.insert(each.get()).second)
        see(*each);
      if (!first) first = each.get();
      if (top >= center && bottom < center) middle = each.get();
      last = each.get();
    }
    ShopSectionGui* chosen = way <= END ? first : way >= 1 - END ? last : middle;
    if (chosen) choose(tabOf(chosen->section()));
  }
  void see(ShopSectionGui& section) {
    section.SetShown();
    m_EventAggregator->Publish(Events::ShopSectionSeen{section.section()});
  }
  void choose(int tab) {
    for (size_t i = 0; i < m_Tabs.size(); i++) m_Tabs[i]->setChosen(int(i) == tab);
  }

  Ref<Object> m_Back;
  Ref<ScrollView> m_View;
  Ref<Rect> m_Sight;  // lies over the part to which m_View is to scroll
  std::vector<Ref<ShopCaterogyGui>> m_Tabs;
  std::vector<Ref<ShopSectionGui>> m_Sections;  // also sections that are hidden now
  std::set<const ShopSectionGui*> m_Seen;       // since the screen opened
  std::map<Card, Extent> m_Places;              // where the cards were in the last frame
  std::optional<ShopSection> m_Wanted;          // the section at which the screen opens
  Ref<GUIScreen> m_ReturnScreen;
  double m_LooksAgainAt = 0;
  bool m_IsNew = false;  // just opened: nothing has its place yet
};
COMPONENT(ShopScreen)
OPERATION(ShopScreen, goTo)
OPENED_BY(ShopScreen, Events::OpenShop)

}  // namespace QV::Gui
