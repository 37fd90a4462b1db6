#pragma once
// Plays as many days as the option --days says. On each day, the player takes his rewards, fights, buys what he wants
// most, and tries something new. Whatever he can take, buy or try is a Habit (Step.h).

#include <set>

#include "engine/core/Object.h"
#include "tools/json/json.h"

class Traveller;

class Month : public engine::Referable {
 public:
  explicit Month(Traveller& player);
  void play();  // as many days as --days says
  bool live();  // the next day; false: he didn't get back to the main screen

  nlohmann::json days = nlohmann::json::array();
  std::vector<std::string> complaints;
  std::vector<std::string> dead() const;  // windows that he hasn't seen

  // What the next run of the program must know to go on from here. A day that wasn't finished begins again.
  nlohmann::json memory() const;
  void remember(const nlohmann::json& memory);

 private:
  using json = nlohmann::json;
  void takeAll(json& done);
  void follow(int kind, json& done);  // plays every Habit of this Habit::Kind for which there is something to do
  void tryNew(json& done);
  void readInPeace(int day);
  void lookAround();
  const engine::Object* leastTouched();
  void complainOfWhatWaits(int day, json& today);
  double memoryInUse();
  void complainOfMemory();
  void noteWindows();
  std::set<std::string> knownThings() const;

  Traveller& m_Player;
  json m_Places = json::array();            // the player's place in each of today's battles, and its mode
  std::set<std::string> m_Windows;          // seen so far
  std::set<std::string> m_Known;            // all that he has seen or got so far
  std::map<std::string, int> m_Touched;     // by button: how often he touched it
  std::map<std::string, int> m_Failed;      // by a habit's name: how often he tried it in vain; -1: he has managed it
  std::map<std::string, int> m_LeftInARow;  // by a habit's name: how often he left what he could take or buy
  int m_DullDays = 0;                       // how many days in a row have brought nothing new
};
