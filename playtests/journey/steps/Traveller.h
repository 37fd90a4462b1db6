#pragma once
// The simulated player of ./run journey and ./run company, who plays by touches and keys alone. The steps (Step.h) call
// his functions, such as press() and battle().

#include <functional>
#include <set>

#include "engine/core/Engine.h"
#include "engine/core/ScriptedRun.h"
#include "playtests/journey/steps/Wishes.h"
#include "tools/json/json.h"

class Traveller {
 public:
  struct ServerClock {
    std::function<void(int64_t seconds)> skipTime;  // sets the server's clock forward
  };
  Traveller(const Wishes& wishes, engine::Engine& engine, ServerClock server);

  const Wishes& wishes;
  engine::Engine& engine;
  const ServerClock server;
  engine::ScriptedRun run;

  // Waits for something to be seen, and says yes to whatever the game asks meanwhile.
  bool until(std::string_view path, double seconds = 5);
  bool press(std::string_view path, double seconds = 5);  // a button, as soon as it is in sight, uncovered and usable
  void tapOn(const engine::Object& object);               // taps its middle, even if something lies on top
  bool pressWords(const std::string& words);              // the button with these words
  engine::Object* find(std::string_view path) const;      // null, if it can't be seen
  // A button of a list, which he scrolls until the button is in sight; null: the list has no such button.
  engine::Object* findInList(std::string_view view, const std::function<bool(const engine::Object&)>& isWanted);
  bool followLesson();          // one step of it; false: there is no lesson
  void leave(int windows = 1);  // closes so many windows by the back key

  bool isHome();   // whether he is on the main screen; closes what opened there by itself
  bool takeAll();  // closes the rewards and dialogs that have just opened
  bool goHome();
  void open(std::vector<std::string> groups);  // unlocks groups of modes that he would otherwise earn later
  bool openAndClose(std::string_view button, std::string_view dialog);
  bool openAndBack(std::string_view button, std::string_view screen);
  bool buy(const engine::Object& price);  // taps the price and confirms; the reward is shown then

  bool battle(bool watchesOn = true);  // from the main screen and back to it; watchesOn: he stays after his defeat
  // Plays the battle that is about to begin, until isThere() returns true. False: that took too long.
  bool playUntil(const std::function<bool()>& isThere);

  // Plays a part of the journey that the report lists by this name.
  bool milestone(const std::string& name, const std::function<bool()>& play);
  void picture(const std::string& name, double after = 1);
  static engine::Container& services();  // the services of the present scene

  static constexpr const char *HERO = "PickHeroScreen/Page/Choice/Left/Pick",
                              *STYLE = "StyleChoiceScreen/Page/Choices/PvP";
  double played() const;  // seconds
  double napped = 0;      // seconds that passed while he didn't play
  std::string step;       // the name of the step that he plays
  std::vector<std::string> lost;
  nlohmann::json milestones = nlohmann::json::array();
  // Called at each moment at which the journey may kill the program, to see whether the next run goes on from there.
  std::function<void(const std::string& moment)> reached = [](auto&) {};
  std::function<void(int seconds)> lookAway = [](int) {};  // he puts the phone aside

 private:
  bool answerAll();

  std::string m_Lesson;  // the step of a tutorial battle that was done last
  double m_NextPicture = 0;
  std::set<std::string, std::less<>> m_InUse;  // windows that the present step works with: it closes them itself
  int m_Pictures = 0;
};
