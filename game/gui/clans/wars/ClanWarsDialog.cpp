/*
 * Shows the clan wars as one of two pages, a leaderboard by division or the rewards of the
 * divisions, under a header about the player's own clan. Events, choose(), switchPage() and a
 * timer lead to Initialize(), which draws the header and then the page that m_RewardsVariant
 * selects. m_IsNew ties these together: while it is set, a page is drawn even from incomplete
 * data, and the list is scrolled to its starting place once the data is there. After that,
 * refreshes leave the scroll position alone, and incomplete data doesn't replace what is shown.
 */
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/social/clans/ClanWarManager.h"

namespace QV::Gui::Clan {

// One division in the column of divisions, beside the list of clans.
class ClanDivRecordGui : public GUIElement {
 public:
  void show(int division, bool isChosen, bool isOwn) {
    // Kept for ClanWarsDialog::choose(), which gets the pressed record and asks it for its
    // division.
    m_Div = division;
    m_Division->Initialize(division);
    m_Chosen->setActive(isChosen);
    m_Own->setActive(isOwn);
    m_Division->get<Image>()->setAlpha(isChosen ? 1 : 0.7f);
  }
  int division() const { return m_Div; }
  FIELDS(m_Division, m_Chosen, m_Own)

 private:
  int m_Div = 0;
  Ref<ClanDivisionInfoGui> m_Division;
  Ref<Object> m_Chosen, m_Own;
};
COMPONENT(ClanDivRecordGui)

// A row with a clan and its place in the war.
class ClanWarsLeaderboardClanRecord : public GUIElement {
 public:
  void show(int place, const Meta::ClanInLeaderboard& clan, bool isOwn) {
    m_ClanId = clan.itemId;
    m_Number->setText(NumberFormatting::FormatOrdinal(place));
    get<ClanRecordCoreGui>()->Initialize(clan);
    m_Points->setText(NumberFormatting::Format(clan.points));
    m_Own->setActive(isOwn);
  }
  void press() { m_EventAggregator->Publish(Events::OpenClan{m_ClanId}); }
  FIELDS(m_Number, m_Points, m_Own)

 private:
  std::string m_ClanId;
  Ref<Label> m_Number, m_Points;
  Ref<Object> m_Own;
};
COMPONENT(ClanWarsLeaderboardClanRecord)
OPERATION(ClanWarsLeaderboardClanRecord, press)

// A row that tells what happens to the clans below it when the war ends: they rise, stay or go down.
class ClanWarsLeaderboardInfoRecord : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(int division, ClanWarChange change) {
    const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
    const bool isUp = change == ClanWarChange::Promote, isDown = change == ClanWarChange::Demote;
    // Division 1 is the highest, so a rise makes the number smaller. With a change of 1, division
    // 5 leads to 4; with -1, it leads to 6.
    const int next = division - int(change);
    const char* what = isUp ? "ID_PromotedToDivXInY" : isDown ? "ID_DemotedToDivXInY" : "ID_StayInDivXInY";
    get<Image>()->setColor(isUp ? colors.lightGreen : isDown ? colors.softRed : colors.lightBlue);
    m_Sign->setSprite(isUp ? "chevron-double-up" : isDown ? "chevron-double-down" : "minus");
    m_Division->Initialize(next);
    constexpr const char* TIME = "{0}";  // a placeholder, which the updater replaces by the time
    // The division's name is put in now, but the time goes in as a placeholder, so the text needs
    // to be translated just once and not at each tick.
    m_Text->SetTextLocalization(translated(what, ClansGui::GetDivisionText(*m_Localization, next, false), TIME));
    m_Text->Initialize([this] {
      const auto& time = m_PlayerManager->serverTime;
      return time.secondsUntil(time.midnightUtc());
    });
  }
  FIELDS(m_Sign, m_Text, m_Division)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Image> m_Sign;
  Ref<TimeUpdater> m_Text;
  Ref<ClanDivisionInfoGui> m_Division;
};
COMPONENT(ClanWarsLeaderboardInfoRecord)

// A panel that shows what a division brings to the members of its clans.
class ClanDivRewardsPanelGui : public GUIElement {
 public:
  void show(int division, const std::vector<Server::RewardDataRaw>& rewards, bool isOwn) {
    m_Division->Initialize(division);
    m_Title->setText(translated("ID_DivisionXRewards", NumberFormatting::FormatRoman(division)));
    m_Rewards->show(int(rewards.size()),
                    [&](int i, Object& box) { box.get<RewardBoxGui>()->show(rewards[size_t(i)]); });
    m_Own->setActive(isOwn);
  }
  FIELDS(m_Division, m_Title, m_Rewards, m_Own)

 private:
  Ref<ClanDivisionInfoGui> m_Division;
  Ref<Label> m_Title;
  Ref<Tiles> m_Rewards;
  Ref<Object> m_Own;
};
COMPONENT(ClanDivRewardsPanelGui)

// The window of clan wars: how the player's clan does, which clans lead in each division, and what may be won.
class ClanWarsDialog : public GUIDialog {
 public:
  NEEDS(m_ClanManager, m_ClanWarManager, m_PlayerManager, m_Elements)
  void Initialize() override {
    const Meta::ClanDataRaw* clan = m_ClanManager->clanData();
    m_Content->setActive(clan);
    m_Hint->object().setActive(!clan);
    m_Title->setText(translated(m_RewardsVariant ? "ID_Rewards" : "ID_ClanWars"));
    m_Switch->setText(translated(m_RewardsVariant ? "ID_Leaderboards" : "ID_DivisionRewards"));
    if (!clan) return;
    // The header must come before the page, as the page may clear m_IsNew. If another division's
    // list were complete while the own division is still loading, the header would otherwise take
    // itself for already shown and stay unfilled.
    showHeader(*clan);
    m_LeaderboardPage->setActive(!m_RewardsVariant);
    m_RewardsPage->setActive(m_RewardsVariant);
    m_RewardsVariant ? showRewards(*clan) : showLeaderboard(*clan);
  }
  void ConnectEvents() override {
    refreshOn<Events::ClanWarLeaderboardCached, Events::ClanUpdated>();
    start(recheck());
  }
  void DisconnectEvents() override {  // the next time, the window opens with the clan's own division
    m_RewardsVariant = false;
    m_SelectedDiv = 0;
    m_IsNew = true;
  }
  void choose(Ref<ClanDivRecordGui> record) {
    const Meta::ClanDataRaw* clan = m_ClanManager->clanData();
    // The own division is stored as 0 and not by its number. So the window follows the clan if it
    // changes its division while the window is open.
    m_SelectedDiv = clan && clan->division == record->division() ? 0 : record->division();
    m_IsNew = true;
    Initialize();
  }
  void switchPage() {
    m_RewardsVariant = !m_RewardsVariant;
    m_IsNew = true;
    Initialize();
  }
  void tellOfDivisions() {
    m_Elements->ShowTooltip(*m_Explain,
                            translated("ID_InfoBoxClanWarsHeaderBarX", m_ClanWarManager->divisionsInfoTextGui()),
                            {.isAnswer = true});
  }
  FIELDS(m_Title, m_Explain, m_Content, m_Hint, m_Emblem, m_Flag, m_Marker, m_Present, m_Lower, m_Upper, m_Description,
         m_LeaderboardPage, m_Ladder, m_Rows, m_Clan, m_Info, m_Waiting, m_RewardsPage, m_Panels, m_Coming, m_Switch,
         m_End)

 private:
  static constexpr int DIVISIONS = Meta::ClanManager::TOTAL_DIVISIONS;

  // Whether this page was shown before and newer data for it is still loading. Until that has come, the page stays as
  // it is.
  bool awaitsNewer(const Meta::ClanWarManager::Outlook& outlook) const {
    // With m_IsNew set this is false, so a fresh page shows that it is loading. During maintenance
    // it is false as well, so that the notice about it can replace the old list.
    return !m_IsNew && !outlook.isComplete && !outlook.runningMaintenance;
  }
  static bool rests(const Meta::ClanWarManager::Outlook& outlook) {
    return outlook.leaderboard && outlook.leaderboard->rests();
  }
  void showHeader(const Meta::ClanDataRaw& clan) {
    constexpr float WAY = 190;  // from the middle of the bar to the middle of its left or right part
    const int division = clan.division;
    // This is the clan's own division, whichever one is chosen in the column: the header doesn't
    // follow m_SelectedDiv.
    const auto outlook = m_ClanWarManager->GetLeaderboard(division);
    if (awaitsNewer(outlook)) return;
    m_Emblem->Initialize(clan.ico);
    m_Flag->Initialize(clan.flag);
    // A change of 1 puts the marker at 190, -1 at -190, and 0 in the middle. The height is kept as
    // it is.
    m_Marker->setAnchoredPosition({WAY * float(int(outlook.myChange)), m_Marker->anchoredPosition().y});
    m_Present->Initialize(division);
    // 0 stands for no neighbour: the lowest division has none below it, and for division 1 the
    // subtraction in the next line gives 0 too.
    m_Lower->Initialize(division < DIVISIONS ? division + 1 : 0);
    m_Upper->Initialize(division - 1);
    const auto nameOf = [this](int which) { return ClansGui::GetDivisionText(*m_Localization, which, true); };
    const std::string points = Graphic::ColorPreset::ColorText(NumberFormatting::Format(outlook.pointsToPromote),
                                                               Graphic::ColorPreset::get().yellowClan);
    // The order of the cases matters. A resting war is told of even if the outlook is incomplete,
    // and the points and the change are used only after isComplete is known. Division 1 is handled
    // before the cases that name division - 1, as there is no division 0.
    m_Description->setText(rests(outlook)        ? translated("ID_ClanWarRests")
                           : !outlook.isComplete ? translated("ID_Loading")
                           : division <= 1       ? translated("ID_ClanWarsDescFirstX", nameOf(1))
                           : outlook.myChange == ClanWarChange::Promote
                               ? translated("ID_ClanWarsDescEligibleX", nameOf(division - 1))
                               : translated("ID_ClanWarsDescXY", points, nameOf(division - 1)));
    const int64_t end = outlook.leaderboard && !rests(outlook) ? outlook.leaderboard->endTimestamp : 0;
    m_End->object().setActive(end > 0);
    if (end > 0) m_End->Initialize([this, end] { return m_PlayerManager->serverTime.secondsUntil(end); });
  }

  // A row of the list: either a clan, or a heading that tells what happens to the clans below it.
  struct Line {
    std::optional<ClanWarChange> change;  // none: the row is a clan
    int place = 0;
  };
  // Takes the number of clans and how many of them rise and go down. With 10 clans, 3 up and 2
  // down, the headings come before the places 0, 3 and 8, which makes 13 lines. Places count from
  // 0 here. With nobody rising, the list starts with the heading for staying; with nobody going
  // down, clans - down is past the last place, so that heading is left out. If up and down
  // together cover the whole list, the heading for staying is missing.
  static std::vector<Line> linesOf(int clans, int up, int down) {
    std::vector<Line> lines;
    for (int place = 0; place < clans; place++) {
      if (place == 0 && up > 0) lines.push_back({ClanWarChange::Promote});
      if (place == up && up + down < clans) lines.push_back({ClanWarChange::Stay});
      if (place == clans - down) lines.push_back({ClanWarChange::Demote});
      lines.push_back({{}, place});
    }
    return lines;
  }
  void showLeaderboard(const Meta::ClanDataRaw& clan) {
    const int division = m_SelectedDiv > 0 ? m_SelectedDiv : clan.division;
    m_Ladder->show(DIVISIONS, [&](int i, Object& record) {
      record.get<ClanDivRecordGui>()->show(i + 1, i + 1 == division, i + 1 == clan.division);
    });
    const auto outlook = m_ClanWarManager->GetLeaderboard(division);
    if (awaitsNewer(outlook)) return;
    // A complete outlook has to carry a leaderboard, as the code below reads it without another
    // test.
    const bool isListed = outlook.isComplete && !rests(outlook);
    m_Waiting->object().setActive(!isListed);
    m_Waiting->setText(translated(outlook.runningMaintenance ? "ID_ClanWarMaintenance" : "ID_Loading"));
    if (!isListed) {
      // A complete outlook of a resting war counts as shown, so m_IsNew is cleared. An incomplete
      // one leaves the flag as it was, and the scroll to the own clan still happens when the list
      // arrives.
      m_IsNew &= !outlook.isComplete;
      return m_Rows->show(0, nullptr);
    }
    const std::vector<Meta::ClanInLeaderboard>& clans = outlook.leaderboard->clans;
    const auto lines = linesOf(int(clans.size()), outlook.promoteCount, outlook.demoteCount);
    m_Rows->show(
        int(lines.size()),
        [lines, clans, division, own = clan.id](int i, Object& row) {
          const Line& line = lines[size_t(i)];
          if (line.change) return row.get<ClanWarsLeaderboardInfoRecord>()->show(division, *line.change);
          const Meta::ClanInLeaderboard& shown = clans[size_t(line.place)];
          row.get<ClanWarsLeaderboardClanRecord>()->show(line.place + 1, shown, shown.itemId == own);
        },
        [this, lines](int i) {
          // Headings and clans are made from two different templates, and the height of a row is
          // that of its template. This choice must agree with the callback above, which expects
          // the matching component in the row.
          Object& kind = lines[size_t(i)].change ? *m_Info : *m_Clan;
          return RowList::Kind{kind, kind.rect()->size().y};
        });
    // Reads the flag and clears it in one step. Only the first full drawing goes on to scroll; a
    // refresh after 30 seconds doesn't move the list under the player's finger.
    if (!std::exchange(m_IsNew, false)) return;
    const auto own = std::ranges::find_if(
        lines, [&](const Line& line) { return !line.change && clans[size_t(line.place)].itemId == clan.id; });
    m_Rows->scrollTo(own == lines.end() ? 0 : int(own - lines.begin()));
  }
  void showRewards(const Meta::ClanDataRaw& clan) {
    const auto& definition = m_ClanWarManager->definition();
    // The rewards at index 0 belong to division 1. Without a definition the list is empty, and
    // m_Coming is shown instead of panels.
    const auto rewards = definition ? definition->rewards : std::vector<std::vector<Server::RewardDataRaw>>();
    m_Coming->setActive(!definition);
    m_Panels->show(int(rewards.size()), [rewards, own = clan.division](int i, Object& panel) {
      panel.get<ClanDivRewardsPanelGui>()->show(i + 1, rewards[size_t(i)], i + 1 == own);
    });
    // The definition is tested first, so m_IsNew stays set until there are panels to scroll to.
    if (definition && std::exchange(m_IsNew, false)) m_Panels->scrollTo(clan.division - 1);
  }
  // Refreshes the window every 30 seconds: the server may still be counting the result of a war, or the data may be out
  // of date.
  Routine recheck() {
    constexpr float OFTEN = 30;  // seconds
    while (true) {
      // The wait comes first, as the window has no need of a refresh right after it was opened.
      co_await seconds(OFTEN);
      Initialize();
    }
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::ClanWarManager> m_ClanWarManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  // m_IsNew is set by opening, choosing a division and switching the page, and cleared when the
  // page has got its full data.
  bool m_RewardsVariant = false, m_IsNew = true;
  int m_SelectedDiv = 0;  // 0: the division of the player's clan
  Ref<Label> m_Title, m_Hint, m_Description, m_Waiting, m_Switch;
  Ref<Object> m_Explain, m_Content, m_LeaderboardPage, m_RewardsPage, m_Coming, m_Clan, m_Info;
  Ref<ClanEmblemGui> m_Emblem;
  Ref<FlagGui> m_Flag;
  Ref<Rect> m_Marker;
  Ref<ClanDivisionInfoGui> m_Present, m_Lower, m_Upper;
  Ref<Tiles> m_Ladder;
  Ref<RowList> m_Rows, m_Panels;
  Ref<TimeUpdater> m_End;
};
COMPONENT(ClanWarsDialog)
OPERATION(ClanWarsDialog, choose)
OPERATION(ClanWarsDialog, switchPage)
OPERATION(ClanWarsDialog, tellOfDivisions)

}  // namespace QV::Gui::Clan
