#pragma once
// The screens that a player sees when he has died or the match is over. First comes the result (GameWinScreen), over
// the last frame of the match; then the end screen of the game type, from which the player goes on or leaves.

#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/WindowKit.h"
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

// How the sky behind an end screen looks.
enum class EndMood { Won, Lost, Over };  // Over: neither victory nor defeat, such as a draw

class EndSkyGui : public Component {
 public:
  void show(EndMood mood, bool hasSun = true);  // hasSun: false behind a tournament's table
  FIELDS(m_Sky, m_Glow, m_Dusk, m_Night, m_Sun)

 private:
  Ref<Image> m_Sky, m_Glow, m_Dusk, m_Night, m_Sun;
};

// Wings on both sides of a title. They are children of its label, and stand as far apart as its text is long.
class TitleWings : public Component {
 public:
  void show(Color color);
  Tween flyIn(float seconds);
  FIELDS(m_Left, m_Right)

 private:
  Ref<Image> m_Left, m_Right;
};

// Moves a part to its place, from a point that is `from` away. As long as it is beyond the screen's edge, it can't be
// pressed.
Tween flyIn(Rect& part, Vector2 from, float seconds);

// "as Zoe": which hero a player plays; `hero` is the hero's id. Empty if the player is a bot who is named after his
// hero, as in a player's first battle.
std::string playedAs(const LocalizationModule& texts, const std::string& player, const std::string& hero);

// Presents one player on an end screen, such as the winner or the killer.
class PlayerAndHeroInfoGui : public Component {
 public:
  NEEDS(m_Localization)
  void show(const Events::PlayerInfo& player, int newWinStreak, Color name = {},
            int oldWinStreak = WinStreakGui::UNCHANGED);
  void show(const Events::EndGamePlayerData& player, int newWinStreak);
  FIELDS(m_Icon, m_Name, m_HeroName, m_HeroLevel, m_Title, m_Flag, m_WinStreak)

 private:
  Ref<PlayerIconGui> m_Icon;
  Ref<Label> m_Name, m_HeroName, m_HeroLevel;
  Ref<PlayerTitleGui> m_Title;
  Ref<FlagGui> m_Flag;
  Ref<WinStreakGui> m_WinStreak;
  Ref<LocalizationModule> m_Localization;
  Sequence m_StreakChange;
};

// How many battles in a row a player has won after this match, if he had won `old` before it.
int winStreakAfter(const IGameFlow* gameFlow, int place, int inTeamPlace, int old);

HeroLook lookOf(const Game::GameResourceManager& resources, const Meta::LegendLink& hero);

// What all end screens share: a stage with the winners or the killers, and a button that leads on.
class EndScreen : public GUIScreen {
 public:
  NEEDS(m_Resources, m_LocalInput, m_Control, m_GameFlow)
  void ShowScreen(const EndGameScreenData& data);  // if the screen is open, it shows the newer data
  void OnBack() override {
    if (m_GuiModule->isScreenStateMachineInIdleState()) OnContinueClick();
  }
  FIELDS(m_Hero, m_Sky, m_Thing, m_Continue)

 protected:
  virtual void OnContinueClick();  // brings the player back into a running match; else leaves it
  bool goesOn() const { return m_Control && m_Control->isGameInProgress(); }
  void leave();
  int ComputeWinStreak(int place, int inTeamPlace, int old) const {
    return winStreakAfter(m_GameFlow.get(), place, inTeamPlace, old);
  }
  std::vector<HeroLook> looks(bool areKillers) const;                     // of the killers, or of the winners
  void showHeroes(const std::vector<HeroLook>& heroes, bool areKillers);  // killers stand there; winners come running

  EndGameScreenData m_Data;
  Ref<HeroImage> m_Hero;
  Ref<EndSkyGui> m_Sky;
  Ref<Image> m_Thing;  // the thing that killed the player, if no hero did
  Ref<Label> m_Continue;
  OptionalRef<IGameFlow> m_GameFlow;
  Ref<Game::GameResourceManager> m_Resources;
  Ref<Game::LocalInput> m_LocalInput;
  OptionalRef<Game::IMatchControl> m_Control;
};

// The end screen for the game type.
EndScreen& endScreenFor(GUIMenu& menu, const EndGameScreenData& data);

// Tells who or what killed the player, and with which weapon or ability.
class EndScreenKilledByGui : public Component {
 public:
  NEEDS(m_Localization, m_Resources)
  void show(const EndGameScreenData& data, bool isCauseOnly = false);  // isCauseOnly: the killer is named elsewhere
  FIELDS(m_KillerName, m_Boss, m_KillerDetails, m_Stats, m_Kills, m_Assists, m_Cause, m_CauseWeapon, m_CauseIcon,
         m_CauseName, m_CauseKind)

 private:
  struct Cause {
    std::string icon, name, kind;  // empty: this part isn't shown
    std::string weapon = {};       // a mesh, in place of an icon
  };
  void showStats(const EndGameScreenData& data);
  Cause causeOf(const Events::KilledByData& killedBy) const;
  std::string elementOf(const Events::KilledByData& killedBy) const;
  Ref<Label> m_KillerName, m_KillerDetails, m_Kills, m_Assists, m_CauseName, m_CauseKind;
  Ref<Object> m_Boss, m_Stats, m_Cause;  // m_Boss: the hero boss's sign beside his name
  Ref<MeshImage> m_CauseWeapon;
  Ref<Image> m_CauseIcon;
  Ref<LocalizationModule> m_Localization;
  Ref<Game::GameResourceManager> m_Resources;
};

// A line of a ladder of players.
class LadderRow : public Component {
 public:
  NEEDS(m_Localization)
  struct Player {
    int place;               // 0: no place is shown
    std::string name, hero;  // hero: his mesh
    bool isLocal;
    int score, assists;  // assists -1: the mode doesn't count them
    int lost = 0;        // points that his last death cost him
    int title = 0, flag = 0;
    bool isOut = false;      // his name is crossed out
    bool isFalling = false;  // AnimateEliminated will cross him out
    bool hasCrown = false;   // he has the most coins
    // Battles won in a row. streak: after this battle; -1: none. oldStreak: before it; -1: unchanged.
    int streak = -1, oldStreak = -1;
    int after = 0;  // rows of another ladder whose streaks change first
  };
  static Player of(const Events::EndGamePlayerData& player, const std::string& hero, int place, int score,
                   int assists = -1);
  void show(const Player& player);
  void AnimateEliminated();  // crosses him out, and his streak breaks
  FIELDS(m_Place, m_Name, m_Face, m_Crown, m_Score, m_Assists, m_Lost, m_You, m_Title, m_Flag, m_DeathX, m_WinStreak)

 private:
  Ref<Label> m_Place, m_Name, m_Score, m_Assists, m_Lost;
  Ref<MeshImage> m_Face;
  Ref<Object> m_You, m_Crown;
  Ref<Image> m_DeathX;
  Ref<PlayerTitleGui> m_Title;
  Ref<FlagGui> m_Flag;
  Ref<WinStreakGui> m_WinStreak;
  Ref<LocalizationModule> m_Localization;
  Sequence m_StreakChange;
};

}  // namespace QV::Gui
