/*
 * Holds the state that the steps of the reveal share between opening and closing. m_Result is
 * filled once per opening and read by the show methods as well as by later steps. Three flags mark
 * the stages: m_AnimationReady until the reveal starts, skippingAnimation from a tap on, and
 * animationsFinished after the last step. Two more, m_IsProtected and m_IsProtecting, belong to
 * the video that saves lost trophies and don't depend on the reveal.
 */
#pragma once
// The screen after a battle: what it brought, as the server counted it, revealed one thing after the other. A tap
// reveals all the rest at once. The event BattleEndSeen tells that the player goes on.

#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/battleend/EndMenuParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/gui/widgets/WinStreakGui.h"
#include "game/gui/widgets/XpBatteryGui.h"
#include "game/match/reports/GameResultHolder.h"

namespace QV::Meta {
class ClanManager;
class TrophyManager;
}  // namespace QV::Meta

namespace QV {
class IMenuTutorials;
}

namespace QV::Gui {

class EndMenuScreen : public GUIScreen {
 public:
  NEEDS(m_GameResult, m_LegendsManager, m_TrophyManager, m_XpPoolManager, m_AdsManager, m_ClanManager, m_MenuTutorials,
        m_Elements)
  void FirstInitialize() override { m_TitleY = m_BigTitle->object().rect()->anchoredPosition().y; }
  void Initialize() override;
  void ConnectEvents() override;
  void onFrame() override;
  void onDisabled() override;
  // Going back follows the same rule as the continue button, so it can't pass over a new rank or a
  // lesson either.
  void OnBack() override { OnContinueClick(); }
  void OnSkipAnimations();
  void OnContinueClick();
  // The task isn't awaited: the click returns at once, and the coroutine redraws the trophies
  // itself when it ends.
  void OnTrophiesBoxAdProtectClick() { (void)protectTrophies(); }
  void OnTokensBoxVipButtonClick();
  void tellOfClanPoints();

  bool animationsFinished = false, skippingAnimation = false;
  FIELDS(m_Loss, m_Protect, m_BigTitle, m_Hero, m_HeroName, m_MasteryBar, m_Boxes, m_Trophies, m_TrophiesNote,
         m_WinStreak, m_WinStreakTrophies, m_Bucks, m_Gold, m_VipBucks, m_BucksRank, m_Tokens, m_BecomeVip,
         m_CrateSlotsFull, m_ClanPoints, m_ClanBox, m_ClanExplained, m_NoClan, m_XpRows, m_XpPart, m_TotalXp,
         m_XpDoubler, m_WeekXp, m_Battery, m_Skip, m_XpCounterSound)

 private:
  Task<> protectTrophies();
  // Draws the given state. The overload without an argument works that state out from the response
  // and fills the win streak first.
  void showTrophies(bool isProtected);
  void showResult();
  void showTrophies();
  void showRewards();
  void showClan();
  void showXp();
  void prepare();
  void StartAnimation();
  void appendXp(Sequence& reveal);
  // Stores and shows the number in one go, so that the counting tween reads back what is on the
  // label.
  void showTotalXp(int xp) { m_TotalXp->setText(translated("ID_PlusXXp", m_CountedXp = xp)); }
  void finish();
  void play(const OptionalRef<SoundEntryBase>& sound) const;
  bool givesStreakWay() const;
  bool isRankReached() const;
  bool isVipOffered() const;
  std::string ofVip(const std::string& gain) const;

  // A copy of its own, so steps that run seconds later don't depend on the holder.
  Server::BattleEndServerResult m_Result;
  Ref<Label> m_BigTitle, m_HeroName, m_Trophies, m_TrophiesNote, m_WinStreakTrophies, m_Bucks, m_Gold, m_VipBucks,
      m_Tokens, m_ClanPoints, m_TotalXp, m_XpDoubler, m_WeekXp;
  Ref<HeroImage> m_Hero;
  Ref<RankGui> m_BucksRank;  // the player's rank: the higher it is, the more bucks a battle brings
  Ref<BarGui> m_MasteryBar;
  Ref<Object> m_Protect, m_Boxes, m_BecomeVip, m_CrateSlotsFull, m_ClanBox, m_XpRows;
  Ref<Object> m_ClanExplained, m_NoClan;
  // m_Loss lies at the same place as the win streak, so one of them may have to fade in after the
  // other.
  Ref<Group> m_XpPart, m_Loss;
  Ref<WinStreakGui> m_WinStreak;
  Ref<XpBatteryGui> m_Battery;
  Ref<Object> m_Skip;
  OptionalRef<SoundEntryBase> m_XpCounterSound;

  // The optional ones may be null and are checked before use; the legends manager is taken for
  // granted.
  OptionalRef<Game::GameResultHolder> m_GameResult;
  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<Meta::TrophyManager> m_TrophyManager;
  OptionalRef<Meta::XpPoolManager> m_XpPoolManager;
  OptionalRef<Meta::AdsManager> m_AdsManager;
  OptionalRef<Meta::ClanManager> m_ClanManager;
  OptionalRef<IMenuTutorials> m_MenuTutorials;
  GUIReference<SpecialElementsOverlay> m_Elements;
  bool m_AnimationReady = false, m_IsProtected = false, m_IsProtecting = false;
  int m_CountedXp = 0;
  float m_TitleY = 0;  // where the title comes to rest
  // Its steps capture this screen, so onDisabled() kills it.
  Sequence m_MainSequence;
};

}  // namespace QV::Gui
