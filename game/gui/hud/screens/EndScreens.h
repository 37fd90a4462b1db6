#pragma once
// What a player is told when he has died or the match is over. First comes the result, over the last picture of the
// match; it leads to the end screen of the game type, and that one on, or out.

#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/Window.h"
#include "game/flow/events/IGameFlow.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/gui/widgets/WinStreakGui.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/control/EndGameScreenData.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"
#include "game/match/view/GameResourceManager.h"

namespace QV::Gui {

// How the sky behind it looks.
enum class EndMood { Won, Lost, Over };  // Over: others won, or nobody

class EndSkyGui : public Component {
 public:
  void show(EndMood mood);
  FIELDS(m_Sky, m_Dusk, m_Night, m_Sun)

 private:
  Ref<Image> m_Sky, m_Dusk, m_Night, m_Sun;
};

// Somebody whom an end screen presents.
class PlayerAndHeroInfoGui : public Component {
 public:
  void Construct(LocalizationModule& localization) { m_Localization = &localization; }
  void show(const Events::PlayerInfo& player, int newWinStreak);
  void show(const Events::EndGamePlayerData& player, int newWinStreak);
  FIELDS(m_Icon, m_Name, m_HeroName, m_HeroLevel, m_Title, m_Flag, m_WinStreak)

 private:
  Ref<PlayerIconGui> m_Icon;
  Ref<Label> m_Name, m_HeroName, m_HeroLevel;
  Ref<PlayerTitleGui> m_Title;
  Ref<FlagGui> m_Flag;
  Ref<WinStreakGui> m_WinStreak;
  Ref<LocalizationModule> m_Localization;
};

// How many battles in a row somebody has won after this match, who had won `old` before it.
int winStreakAfter(const IGameFlow* gameFlow, int place, int inTeamPlace, int old);

// What all of them share: who won or killed, on a stage, and a button that leads on.
class EndScreen : public GUIScreen {
 public:
  void Construct(Game::GameResourceManager& resources, Game::LocalInput& input, Game::IMatchControl* control,
                 IGameFlow* gameFlow);
  void ShowScreen(const EndGameScreenData& data);  // also with newer data, while it is shown
  void OnBack() override {
    if (m_GuiModule->isScreenStateMachineInIdleState()) OnContinueClick();
  }
  FIELDS(m_Hero, m_Sky, m_Thing, m_Continue)

 protected:
  virtual void OnContinueClick();  // lives again, while the match goes on; else leaves it
  bool goesOn() const { return m_Control && m_Control->isGameInProgress(); }
  void leave();
  int ComputeWinStreak(int place, int inTeamPlace, int old) const {
    return winStreakAfter(m_GameFlow.get(), place, inTeamPlace, old);
  }
  HeroLook lookOf(const Meta::LegendLink& hero) const;
  std::vector<HeroLook> looks(bool areKillers) const;  // of those whom the screen is about
  void showHeroes(const std::vector<HeroLook>& heroes);

  EndGameScreenData m_Data;
  Ref<HeroImage> m_Hero;
  Ref<EndSkyGui> m_Sky;
  Ref<Image> m_Thing;  // that killed him, where nobody did
  Ref<Label> m_Continue;
  Ref<IGameFlow> m_GameFlow;
  Ref<Game::GameResourceManager> m_Resources;
  Ref<Game::LocalInput> m_LocalInput;
  Ref<Game::IMatchControl> m_Control;
};

// The one of the game type.
EndScreen& endScreenFor(GUIMenu& menu, const EndGameScreenData& data);

// Who or what killed the player, by what.
class EndScreenKilledByGui : public Component {
 public:
  void Construct(LocalizationModule& localization, Game::GameResourceManager& resources);
  void show(const EndGameScreenData& data);
  FIELDS(m_KillerName, m_KillerDetails, m_Stats, m_Kills, m_Assists, m_Cause, m_CauseWeapon, m_CauseIcon, m_CauseName,
         m_CauseKind)

 private:
  struct Cause {
    std::string icon, name, kind;  // none: it isn't told
    std::string weapon = {};       // a mesh, in place of an icon
  };
  void showStats(const EndGameScreenData& data);
  Cause causeOf(const Events::KilledByData& killedBy) const;
  std::string elementOf(const Events::KilledByData& killedBy) const;
  Ref<Label> m_KillerName, m_KillerDetails, m_Kills, m_Assists, m_CauseName, m_CauseKind;
  Ref<Object> m_Stats, m_Cause;
  Ref<MeshImage> m_CauseWeapon;
  Ref<Image> m_CauseIcon;
  Ref<LocalizationModule> m_Localization;
  Ref<Game::GameResourceManager> m_Resources;
};

// A line of a ladder of players.
class LadderRow : public Component {
 public:
  void Construct(LocalizationModule& localization) { m_Localization = &localization; }
  struct Player {
    int place;               // 0: not yet
    std::string name, hero;  // hero: his mesh
    bool isLocal;
    int score, assists;  // assists -1: nobody counts them
    int lost = 0;        // of the score, with his last death
    int title = 0, flag = 0;
    bool isOut = false;               // crossed out
    bool isFalling = false;           // will be, by AnimateEliminated
    int streak = -1, oldStreak = -1;  // of battles won; -1: none, or as it was
  };
  static Player of(const Events::EndGamePlayerData& player, const std::string& hero, int place, int score,
                   int assists = -1);
  void show(const Player& player);
  void AnimateEliminated();  // crosses him out, and his streak breaks
  FIELDS(m_Place, m_Name, m_Face, m_Score, m_Assists, m_Lost, m_You, m_Title, m_Flag, m_DeathX, m_WinStreak)

 private:
  Ref<Label> m_Place, m_Name, m_Score, m_Assists, m_Lost;
  Ref<MeshImage> m_Face;
  Ref<Object> m_You;
  Ref<Image> m_DeathX;
  Ref<PlayerTitleGui> m_Title;
  Ref<FlagGui> m_Flag;
  Ref<WinStreakGui> m_WinStreak;
  Ref<LocalizationModule> m_Localization;
  Sequence m_StreakChange;
};

// For all who fight alone, and for teams of whom one side is left.
class EndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  FIELDS(m_Title, m_Subtitle, m_Players, m_Team, m_KilledBy)

 protected:
  void OnContinueClick() override;

 private:
  Ref<Label> m_Title, m_Subtitle;
  Ref<Tiles> m_Players, m_Team;  // of more than two, narrower
  Ref<EndScreenKilledByGui> m_KilledBy;
};

// How far the machine was pushed.
class EndPayloadGui : public Component {
 public:
  void show(const Events::PayloadEndGameData& data);
  FIELDS(m_Track, m_Progress, m_Crusher, m_Number)

 private:
  Ref<Rect> m_Track;
  Ref<Image> m_Progress, m_Crusher;
  Ref<Label> m_Number;
};

// Where two sides count: who killed the player, and later who won, above the ladders of both.
class TDMEndGameScreen : public EndScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void OnUpdateGame(const Game::MatchView& match);
  void onDisabled() override;
  FIELDS(m_Title, m_Timer, m_KilledBy, m_Best, m_GameEndMvp, m_LeftScore, m_RightScore, m_LeftRows, m_RightRows,
         m_Kills, m_Payload, m_Stars)

 private:
  void showBest(const Events::TeamEndGameDataBase& data);
  void showSides(const Events::TeamEndGameDataBase& data);
  void showScore(const Events::TeamEndGameDataBase& data);
  Ref<Label> m_Title, m_LeftScore, m_RightScore;
  Ref<Object> m_Timer, m_GameEndMvp, m_Kills;
  Ref<EndPayloadGui> m_Payload;
  Ref<Tiles> m_Best, m_Stars;
  Sequence m_ArrivalSequence;
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_LeftRows, m_RightRows;
};

// Where coins count.
class PlunderEndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  void OnContinueClick() override;
  void Construct(Game::SimGuiUpdater& updater);
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_Title, m_Timer, m_KilledBy, m_WinnerTitle, m_Winner, m_Badge, m_Rows, m_BottomText)

 private:
  static std::string_view bottomText(int place);
  void showPodium(int place);
  void showPlaces(const Events::SoloGameEndData& end);
  Ref<Label> m_Title, m_WinnerTitle, m_BottomText;
  Ref<Object> m_Timer;
  Ref<PlayerAndHeroInfoGui> m_Winner;
  Ref<Label> m_Badge;  // for a place on the podium
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_Rows;
};

// The result, large, while the last picture of the match stands. After some seconds it gives way to an end screen.
class GameWinScreen : public GUIScreen {
 public:
  void Construct(Game::IMatchControl* control);
  void ShowScreen(const EndGameScreenData& data);
  void Initialize() override;
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_Above, m_Result, m_Glow, m_Confetti, m_GameWinSound, m_GameEndSound)

 private:
  struct Words {
    std::string above, result;  // none: the last picture says it all
    bool isWon = false, hasGlow = true;
    float seconds = 4;
  };
  Words words() const;
  void animate(const Words& words);
  void goOn();

  EndGameScreenData m_Data;
  Ref<Label> m_Above, m_Result;
  Ref<Image> m_Glow;
  Ref<Object> m_Confetti;
  OptionalRef<SoundEntryBase> m_GameWinSound, m_GameEndSound;
  Ref<Game::IMatchControl> m_Control;
  float m_Timer = 0;
  Sequence m_ShowSequence;
};

}  // namespace QV::Gui
