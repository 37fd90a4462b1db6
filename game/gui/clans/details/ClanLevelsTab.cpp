/*
 * Lists the levels of the player's own clan with their rewards, the highest at the top. The tab
 * takes the clan and the levels from the clan manager and gives each row its level, the clan and
 * the stars needed for the next level. From these the row works out whether its level is passed,
 * current or still ahead.
 */
#include "engine/core/Log.h"
#include "game/gui/clans/details/ClanDetailsDialog.h"
#include "game/gui/widgets/ClanParts.h"

namespace QV::Gui::Clan {

// A row for one level of the clan: what the level brings, and how far the clan is on the way from it to the next one.
class ClanLevelRecordGui : public GUIElement {
 public:
  void show(const Meta::ClanLevelReward& level, const Meta::ClanDataRaw& clan, int64_t next) {
    using enum Meta::ClanLevelRewardType;
    // For a clan on level 5, row 4 is passed, row 5 is reached but not passed, and row 6 is
    // neither.
    const bool isReached = clan.level >= level.level, isPassed = clan.level > level.level;
    m_Level->setText(NumberFormatting::Format(level.level));
    m_Level->get<Image>()->setColor(*paletteColor(isReached ? "friend" : "raised"));
    m_Level->setColor(*paletteColor(isReached ? "ink" : "dim"));
    m_Level->object().setLocalScale(Vector3::one() * (clan.level == level.level ? 1.25f : 1));
    // The last level comes with next = -1, so it has no bar.
    m_Way->object().setActive(next > level.xp);
    // With 1000 stars for this level, 3000 for the next and 1500 in the clan, the way is 500 /
    // 2000 = 0.25. The max keeps the divisor above 0 for the last level.
    const float way = isPassed    ? 1
                      : isReached ? float(clan.xp - level.xp) / float(std::max<int64_t>(next - level.xp, 1))
                                  : 0;
    m_Way->setAmount(way);
    m_Xp->object().setActive(level.xp > 0);
    m_Xp->setText(NumberFormatting::Format(level.xp) + " <icon=star>");
    const bool isPresent = isReached && !isPassed && next > level.xp;
    m_Points->setText(isPresent ? NumberFormatting::Format(clan.xp) + " <icon=star>" : "");
    constexpr float BEGIN = 100, LENGTH = 128;  // of the bar, from the row's lower edge
    Rect& points = *m_Points->object().rect();
    // The clan's stars stand beside the bar's filled end: a way of 0.25 puts them at 100 + 32 =
    // 132. The min holds them at the bar's end if the clan has more stars than the next level
    // needs.
    points.setAnchoredPosition({points.anchoredPosition().x, BEGIN + LENGTH * std::min(way, 1.f)});

    const bool isEmblem = level.type == EmblemFrame || level.type == EmblemIcon;
    const auto part = level.type == EmblemFrame ? ClanEmblemIconPart::Frame : ClanEmblemIconPart::Icon;
    if (level.type == Error)
      logError("#Clans# Level record doesn't know the reward of level " + std::to_string(level.level));
    m_RewardImage->setSprite(isEmblem ? ClansGui::GetEmblemSprite(part, level.value) : "account-multiple-plus");
    m_RewardTitle->setText(translated(isEmblem ? "ID_ClanEmblem" : "ID_ClanMembers"));
    m_RewardValue->setText(isEmblem ? "" : NumberFormatting::Format(level.value));
    m_Reward->setAlpha(isReached ? 0.55f : 1);
    m_Claimed->setActive(isReached);
  }
  FIELDS(m_Level, m_Way, m_Xp, m_Points, m_Reward, m_RewardImage, m_RewardTitle, m_RewardValue, m_Claimed)

 private:
  Ref<Label> m_Level, m_Xp, m_Points, m_RewardTitle, m_RewardValue;
  Ref<Bar> m_Way;
  Ref<Group> m_Reward;
  Ref<Image> m_RewardImage;
  Ref<Object> m_Claimed;
};
COMPONENT(ClanLevelRecordGui)

class ClanDetailsLevelsTab : public GUITab {
 public:
  NEEDS(m_ClanManager)
  void Initialize() override {
    const Meta::ClanDataRaw* clan = m_ClanManager->clanData();
    // Leaves m_IsNew as it is, so the list still scrolls once there is a clan to show.
    if (!clan) return;
    const std::vector<Meta::ClanLevelReward>& levels = m_ClanManager->levelRewards();
    const int count = int(levels.size());
    // The callback keeps copies of the clan and the levels, so it doesn't depend on the manager's
    // data after this method has ended.
    m_Levels->show(count, [clan = *clan, levels](int i, Object& row) {
      const size_t level = levels.size() - 1 - size_t(i);  // the highest level stands at the top
      const int64_t next = level + 1 < levels.size() ? levels[level + 1].xp : -1;
      row.get<ClanLevelRecordGui>()->show(levels[level], clan, next);
    });
    // Counts rows from the top, for levels numbered from 1 without gaps: with 10 levels, level 3
    // is in row 7. Later refreshes leave the player's scroll position alone.
    if (std::exchange(m_IsNew, false)) m_Levels->scrollTo(count - clan->level);
  }
  // The next time the tab is opened, it scrolls to the clan's level again.
  void DisconnectEvents() override { m_IsNew = true; }
  FIELDS(m_Levels)

 private:
  Ref<Meta::ClanManager> m_ClanManager;
  bool m_IsNew = true;  // false once the list has scrolled to the clan's level
  Ref<RowList> m_Levels;
};
COMPONENT(ClanDetailsLevelsTab)

}  // namespace QV::Gui::Clan
