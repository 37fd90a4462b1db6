#pragma once
// What a player is told when he has died or the match is over. First comes the result, over the last picture of the
// match; it leads to the end screen of the game type, and that one on, or out.

#include "engine/world/MeshImage.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/Window.h"
#include "game/gui/models/HeroImage.h"
#include "game/match/control/EndGameScreenData.h"
#include "game/match/hub/IMatchControl.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/input/LocalInput.h"
#include "game/match/view/GameResourceManager.h"

namespace QV::Gui {

// What all of them share: who won or killed, on a stage, and a button that leads on.
class EndScreen : public GUIScreen {
 public:
  void Construct(Game::GameResourceManager& resources, Game::LocalInput& input, Game::IMatchControl* control);
  void ShowScreen(const EndGameScreenData& data);  // also with newer data, while it is shown
  void OnBack() override {
    if (!isBusy()) OnContinueClick();
  }
  FIELDS(m_Hero)

 protected:
  virtual void OnContinueClick();  // lives again, while the match goes on; else leaves it
  bool goesOn() const { return m_Control && m_Control->isGameInProgress(); }
  void leave();
  std::string heroName(const Meta::LegendLink& hero) const;
  HeroLook lookOf(const Meta::LegendLink& hero) const;
  std::vector<HeroLook> looks(bool areKillers) const;  // of those whom the screen is about
  void showHeroes(const std::vector<HeroLook>& heroes);

  EndGameScreenData m_Data;
  Ref<HeroImage> m_Hero;
  Ref<Game::GameResourceManager> m_Resources;
  Ref<Game::LocalInput> m_LocalInput;
  Ref<Game::IMatchControl> m_Control;
};

// Who or what killed the player, by what.
class EndScreenKilledByGui : public Component {
 public:
  void Construct(LocalizationModule& localization, Game::GameResourceManager& resources);
  void show(const EndGameScreenData& data);
  FIELDS(m_KillerName, m_KillerDetails, m_Cause, m_CauseIcon, m_CauseName)

 private:
  struct Cause {
    std::string icon, name;  // none: it isn't told
  };
  Cause causeOf(const Events::KilledByData& killedBy) const;
  Ref<Label> m_KillerName, m_KillerDetails, m_CauseName;
  Ref<Object> m_Cause;
  Ref<Image> m_CauseIcon;
  Ref<LocalizationModule> m_Localization;
  Ref<Game::GameResourceManager> m_Resources;
};

// A line of a ladder of players.
class LadderRow : public Component {
 public:
  struct Player {
    int place;               // 0: not yet
    std::string name, hero;  // hero: his mesh
    bool isLocal;
    int score, assists;  // assists -1: nobody counts them
  };
  void show(const Player& player);
  FIELDS(m_Place, m_Name, m_Face, m_Score, m_Assists, m_You)

 private:
  Ref<Label> m_Place, m_Name, m_Score, m_Assists;
  Ref<MeshImage> m_Face;
  Ref<Object> m_You;
};

// For all who fight alone, and for teams of whom one side is left.
class EndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  FIELDS(m_Title, m_Subtitle, m_Name, m_HeroName, m_KilledBy)

 protected:
  void OnContinueClick() override;

 private:
  Ref<Label> m_Title, m_Subtitle, m_Name, m_HeroName;
  Ref<EndScreenKilledByGui> m_KilledBy;
};

// Where two sides count: who killed the player, and later who won, above the ladders of both.
class TDMEndGameScreen : public EndScreen {
 public:
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_Title, m_Timer, m_KilledBy, m_LeftScore, m_RightScore, m_LeftRows, m_RightRows)

 private:
  void showSides(const Events::TeamEndGameDataBase& data);
  Ref<Label> m_Title, m_Timer, m_LeftScore, m_RightScore;
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_LeftRows, m_RightRows;
};

// Where coins count.
class PlunderEndGameScreen : public EndScreen {
 public:
  void Initialize() override;
  FIELDS(m_Title, m_KilledBy, m_WinnerTitle, m_Name, m_Rows, m_BottomText)

 private:
  static std::string_view bottomText(int place);
  void showPlaces(const Events::SoloGameEndData& end);
  Ref<Label> m_Title, m_WinnerTitle, m_Name, m_BottomText;
  Ref<EndScreenKilledByGui> m_KilledBy;
  Ref<Tiles> m_Rows;
};

// The result, large, while the last picture of the match stands. After some seconds it gives way to an end screen.
class GameWinScreen : public GUIScreen {
 public:
  void Construct(SoundsManager* sounds, Game::IMatchControl* control);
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
  Ref<SoundsManager> m_SoundsManager;
  Ref<Game::IMatchControl> m_Control;
  float m_Timer = 0;
  Sequence m_ShowSequence;
};

}  // namespace QV::Gui
