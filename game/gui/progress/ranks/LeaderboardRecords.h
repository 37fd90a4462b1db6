#pragma once
// Rows of the windows about ranks: a rank, a player who has it, and the line that tells who changes his rank at
// midnight.

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/progression/ranks/LeaderboardCache.h"

namespace QV::Meta {
struct IVip;
}

namespace QV::Gui {

// A rank, or a group of ranks, on the ladder beside a board. In a window's template, `Rank ladder-rank` adds one that
// is named Rank.
class RankRecordGui : public GUIElement {
 public:
  void show(int rank, const std::string& requirement, bool isSelected, bool isYours);
  int rank() const { return m_RankNumber; }
  FIELDS(m_Rank, m_Requirement, m_Selected, m_Yours)

 private:
  int m_RankNumber = 0;
  Ref<RankGui> m_Rank;
  Ref<Label> m_Requirement;
  Ref<Object> m_Selected, m_Yours;
};

// A player and his place on the board. A press opens his profile. In a window's template, `Player board-player` adds
// one that is named Player.
class LeaderboardPlayerRecordGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager, m_VipManager)
  void show(const Meta::BoardRecordData& data);
  void press();
  FIELDS(m_Placement, m_Ico, m_Level, m_Name, m_Flag, m_Title, m_Vip, m_Score)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::IVip> m_VipManager;
  std::string m_PlayerId;
  Ref<Label> m_Placement, m_Level, m_Name, m_Score;
  Ref<PlayerIconGui> m_Ico;
  Ref<FlagGui> m_Flag;
  Ref<PlayerTitleGui> m_Title;
  Ref<Object> m_Vip;
};

// The line on a board between players who change their rank at midnight and players who keep it. In a window's
// template, `Change board-change` adds one that is named Change.
class LeaderboardInfoRecordGui : public GUIElement {
 public:
  NEEDS(m_SeasonManager, m_PlayerManager)
  void show(bool isPromotion);
  FIELDS(m_Sign, m_Text)

 private:
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Image> m_Sign;
  Ref<TimeUpdater> m_Text;
};

}  // namespace QV::Gui
