/*
 * Turns battle results, new levels and stored progress into calls to the platform. Achievements
 * with a threshold go through reach, which can be repeated with the same number, while counted
 * ones go through add, which must run once for each battle or kill. Events report progress as it
 * happens. A sign-in also triggers a check of what the player's data show he has reached already,
 * and that check waits until the data are there.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "framework/accounts/SocialLoginProviders.h"
#include "framework/content/config/Json.h"
#include "game/assignments/Achievements.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/builders/GameModeSetting.h"

namespace QV::Meta {
using Analytics::BattleAnalyticsData;

// Reports the player's achievements to the platform on which he has signed in.
class AchievementsManager : public GameManager {
 public:
  NEEDS(m_PlayerManager, m_Platform, m_SocialProvider)
  engine::Task<> InitAsync() override {
    const auto file = engine::Content::find("Definitions/Achievements", ".json");
    // If the file isn't found or can't be read, the text is an empty object. The tables then stay
    // empty, and reach and add have nothing to go through.
    readJsonText(engine::Content::read(file.value_or("")).value_or("{}"), m_Achievements);
    hear<Events::BattleEndForMeEvent>([this](const Events::BattleEndForMeEvent& end) { OnBattleEndd(end); });
    hear<Events::LevelUp>([this](const Events::LevelUp& level) { CheckPlayerLevel(level.newLevel); });
    hear<Events::PlayerDataGetDone>([this](auto&) {
      // The exchange clears the flag, so only the first data after a waiting sign-in start the
      // check, and later downloads don't repeat it.
      if (std::exchange(m_IsWaiting, false)) CheckOneTimeAcheavments();
    });
    // Without a provider the handlers above still work. Only the check at sign-in is dropped.
    if (!m_SocialProvider) co_return;
    hear(m_SocialProvider->Logged, [this](const std::string&) { OnLoggedIn(); });
    // The player may have signed in before the listener above was added, and that sign-in would
    // otherwise go unnoticed.
    if (m_SocialProvider->isAuthenticated()) OnLoggedIn();
  }

 private:
  void OnLoggedIn() {
    engine::logInfo("#Achievement# On Logged into social");
    // Sign-in and the player's data can come in either order. Whichever is second starts the
    // check.
    m_IsWaiting = !m_PlayerManager->waitForPlayerData().isDone();
    if (!m_IsWaiting) CheckOneTimeAcheavments();
  }
  // Uses reach alone: the counted achievements were reported battle by battle, and adding totals
  // here would count them again at each sign-in.
  void CheckOneTimeAcheavments() {
    BattleAnalyticsData& battles = m_PlayerManager->data.battleAnalytics();
    if (battles.tutorial().played > 0) reach(m_Achievements.BOOTCAMP_COMPLETED, 1);
    CheckPlayerLevel(m_PlayerManager->data.playerLevel());
    reach(m_Achievements.WIN_STREAK, battles.currentWinStreak());
  }
  void CheckPlayerLevel(int playerLevel) { reach(m_Achievements.PLAYER_LEVELS, playerLevel); }

  void OnBattleEndd(const Events::BattleEndForMeEvent& end) {
    if (!end.gameMode) return;  // a battle that testers started, without a mode
    // A tutorial completes its own achievement and doesn't count as a played battle.
    if (end.gameMode->isTutorial()) reach(m_Achievements.BOOTCAMP_COMPLETED, 1);
    else add(m_Achievements.PLAY_BATTLES, 1);
    // Kills count only in the modes that also count towards the player's total of battles.
    if (BattleAnalyticsData::IsCountedInAllPlayedBattles(end.gameMode->analyticName())) {
      add(m_Achievements.KILL_HERO, end.playerKills);
      add(m_Achievements.KILL_NPC, end.killedNPCs);
    }
    reach(m_Achievements.WIN_STREAK, end.newWinstreak);
  }

  // Completes each entry whose number is reached, not just the newest. With entries for 5, 10 and
  // 20, level 12 completes 5 and 10, and level 13 sends both again.
  void reach(const Achievements::Table& table, int number) {
    for (const NumString& achievement : table)
      if (number >= achievement.num && !achievement.id.empty()) m_Platform->completeAchievement(achievement.id);
  }
  // Ignores the entry's number, since the platform compares its own count with the goal. A battle
  // without kills sends nothing.
  void add(const Achievements::Table& table, int steps) {
    for (const NumString& achievement : table)
      if (steps > 0 && !achievement.id.empty()) m_Platform->incrementAchievement(achievement.id, steps);
  }

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<SocialPlatform> m_Platform;
  engine::OptionalRef<PlayGamesLoginProvider> m_SocialProvider;
  Achievements m_Achievements;
  bool m_IsWaiting = false;  // for the player's data, which tell what he has achieved before
};
COMPONENT(AchievementsManager)

}  // namespace QV::Meta
