#include "game/gui/progress/ranks/LeaderboardRecords.h"

#include "game/flow/events/OpenProfile.h"
#include "game/flow/player/PlayerManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Gui {

// ---- The ladder

COMPONENT(RankRecordGui)

void RankRecordGui::show(int rank, const std::string& requirement, bool isSelected, bool isYours) {
  m_RankNumber = rank;
  m_Rank->Initialize(rank);
  m_Requirement->setText(requirement);
  m_Selected->setActive(isSelected);
  m_Yours->setActive(isYours);
}

// ---- A player

COMPONENT(LeaderboardPlayerRecordGui)
OPERATION(LeaderboardPlayerRecordGui, press)

void LeaderboardPlayerRecordGui::show(const Meta::BoardRecordData& data) {
  constexpr int ON_THE_PODIUM = 3;
  const Meta::PlayerLeaderboardItem& player = data.item;
  const bool isOwn = player.playerId == m_PlayerManager->data.playerId();
  m_PlayerId = player.playerId;
  m_Placement->setText(NumberFormatting::Format(data.placement));
  m_Placement->setColor(*paletteColor(data.placement <= ON_THE_PODIUM ? "action" : "white"));
  m_Ico->Initialize(player.ico);
  m_Level->setText(NumberFormatting::Format(player.playerLevel));
  m_Name->setText(player.playerName);
  m_Flag->Initialize(player.flag);
  m_Title->Initialize(player.title);
  const float x = m_Name->object().rect()->anchoredPosition().x;
  m_Name->object().rect()->setAnchoredPosition({x, m_Title->shown() ? 22.0f : 0.0f});
  const bool hasVip = player.vipExpire > int64_t(m_PlayerManager->serverTime.currentTimeStamp());
  m_Vip->setActive(isOwn ? m_VipManager && m_VipManager->haveActiveVip() : hasVip);
  m_Score->setText(NumberFormatting::Format(player.score));

  const char* change = !data.rankChange ? nullptr : *data.rankChange ? "good" : "enemy";
  Image& plate = *Ref<Image>(get<Image>());
  const Color ofVips = mix(*paletteColor("night"), *paletteColor("legendary"), 0.27f);
  plate.setColor(isOwn ? Color{0.05f, 0.36f, 0.6f, 1} : hasVip ? ofVips : *paletteColor("panel"));
  plate.setEdgeColor(*paletteColor(change ? change : isOwn ? "friend" : "line"));
}

void LeaderboardPlayerRecordGui::press() { m_EventAggregator->Publish(Events::OpenProfile{m_PlayerId}); }

// ---- Who changes his rank

COMPONENT(LeaderboardInfoRecordGui)

void LeaderboardInfoRecordGui::show(bool isPromotion) {
  get<Image>()->setColor(*paletteColor(isPromotion ? "good" : "enemy"));
  m_Sign->setSprite(isPromotion ? "chevron-double-up" : "chevron-double-down");
  const int champion = m_SeasonManager->rawData().ranks.championRankNumber();
  constexpr const char* TIME = "{0}";  // stays in the text, for m_Text to put the time there
  m_Text->SetTextLocalization(
      translated(isPromotion ? "ID_PromotionToXInY" : "ID_DemotionToXInY",
                 RanksGui::GetRankNameAndTier(isPromotion ? champion : champion - 1, *m_Localization), TIME));
  m_Text->Initialize([this] {
    const Meta::SeasonDataRaw& season = m_SeasonManager->rawData();
    const auto& time = m_PlayerManager->serverTime;
    return time.secondsUntil(
        std::min(season.GetNextSeasonMidnight(int64_t(time.currentTimeStamp())), season.endTimestamp));
  });
}

}  // namespace QV::Gui
