/*
 * Fills a page with 300 made-up members and shows those that pass both a trade filter and a name
 * search. choose() stores the trade of a tab and then calls refresh(), which rebuilds m_Shown from
 * m_Members and gives the row list a callback that fills one card from one entry. open() takes the
 * name from the card itself, so the window over the list doesn't depend on what the filter shows
 * later.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/core/Recipes.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/interface/TextField.h"
#include "engine/world/MeshImage.h"

namespace engine {
namespace {
ENUM(Trade, uint8_t, Fighter, Guard, Helper)

struct Member {
  std::string name;
  Trade trade;
  int level;
};

// Ignores case. An empty part is found at the very start, so an empty search field keeps each
// member that has a name.
bool hasPart(std::string_view text, std::string_view part) {
  auto same = [](char a, char b) { return std::tolower((unsigned char)a) == std::tolower((unsigned char)b); };
  return std::search(text.begin(), text.end(), part.begin(), part.end(), same) != text.end();
}
}  // namespace

class RosterCard : public Component {
 public:
  void show(const Member& member) {
    // Indexed by the value of Trade, so the order has to match that enumeration.
    constexpr Color COLORS[] = {{0.65f, 0.34f, 1}, {0.18f, 0.61f, 1}, {0.22f, 0.86f, 0.49f}};
    m_Name->setText(member.name);
    m_Level->setText("Lv " + std::to_string(member.level));
    m_Face->setMesh(member.name);
    m_Plate->setColor(COLORS[int(member.trade)]);
  }
  const std::string& name() const { return m_Name->text(); }
  FIELDS(m_Plate, m_Face, m_Name, m_Level)

 private:
  Ref<Image> m_Plate;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Name, m_Level;
};
COMPONENT(RosterCard)

// An example of the game's long lists: hundreds of cards, a filter, a search, and a window over it.
class RosterPage : public Component {
 public:
  void onStarted() override {
    auto names = Recipes::names(".meshes", "figures/Heroes");
    // For i = 4 the trade is 4 % 3 = 1, a Guard, and the level is 1 + 28 % 20 = 9.
    for (int i = 0; i < 300; i++)
      m_Members.push_back({names[size_t(i) % names.size()], Trade(i % memberCount<Trade>()), 1 + i * 7 % 20});
    refresh();
  }
  void choose(Ref<Button> tab) {
    for (Button* other : m_Tabs->all<Button>()) {
      other->object().find("Chosen")->setActive(other == tab);
      other->get<Label>()->setColor(other == tab ? Color{} : *paletteColor("dim"));
    }
    int index = tab->object().siblingIndex();
    // The first tab means all trades; the others have to stand in the order of Trade. The tab with
    // index 2 gives Trade(1), Guard.
    m_Trade = index == 0 ? std::nullopt : std::optional(Trade(index - 1));
    refresh();
  }
  void refresh() {
    m_Shown.clear();
    for (const Member& member : m_Members)
      if ((!m_Trade || member.trade == *m_Trade) && hasPart(member.name, m_Search->text())) m_Shown.push_back(&member);
    m_Nobody->setActive(m_Shown.empty());
    m_Cards->show(int(m_Shown.size()),
                  [this](int i, Object& card) { card.get<RosterCard>()->show(*m_Shown[size_t(i)]); });
    // The old scroll position means nothing in a newly filtered list.
    m_Cards->scrollTo(0);
  }
  void open(Ref<RosterCard> card) {
    m_DetailName->setText(card->name());
    m_DetailFace->setMesh(card->name());
    m_Details->setActive(true);
  }
  void close() { m_Details->setActive(false); }
  FIELDS(m_Tabs, m_Search, m_Cards, m_Nobody, m_Details, m_DetailName, m_DetailFace)

 private:
  std::vector<Member> m_Members;
  // These point into m_Members: if that vector grows, they dangle until refresh() collects them
  // again.
  std::vector<const Member*> m_Shown;
  std::optional<Trade> m_Trade;  // only members of this trade are shown; none: all members
  Ref<Object> m_Tabs, m_Nobody, m_Details;
  Ref<TextField> m_Search;
  Ref<RowList> m_Cards;
  Ref<Label> m_DetailName;
  Ref<MeshImage> m_DetailFace;
};
COMPONENT(RosterPage)
OPERATION(RosterPage, choose)
OPERATION(RosterPage, refresh)
OPERATION(RosterPage, open)
OPERATION(RosterPage, close)

}  // namespace engine
