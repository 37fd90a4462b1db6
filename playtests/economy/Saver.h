#pragma once
// A simulated player who plays for months and pays nothing, by the game server's own rules: without windows, network
// and clock. He takes whatever waits for him, fights, and buys what he wants most.
//
//   Saver regular({.battles = 12});
//   while (regular.days.size() < 60) regular.live();
//   regular.days.back().heroes;

#include <random>
#include <set>

#include "framework/content/Cost.h"
#include "servers/gameserver/PlayerRecord.h"

// Ways to get rewards without playing well. None of them may pay as much as playing does.
enum class Trick {
  None,
  EndsBeforeDefeat,   // quits the game whenever he would lose
  LosesOnPurpose,     // loses some battles to get weaker rivals in the next ones
  LosesAtOnce,        // loses each battle within a minute, and so has time for more battles
  PlaysOnTwoDevices,  // two battles at a time, with one account
  LivesOnHisClan      // joins the best clan that takes him, and loses all his battles at once
};

struct Habits {
  std::string name = "regular";
  int battles = 12;  // a day
  int daysAWeek = 7;
  Trick trick = Trick::None;
  unsigned luck = 1;  // a seed; with another one he fares better or worse
};

struct SavedDay {
  // At the end of the day
  int64_t level = 0, rank = 0, trophies = 0;
  // Heroes that he has activated, the sum of their levels, the highest level
  int64_t heroes = 0, heroLevels = 0, bestHero = 0;
  int64_t gearLevels = 0, blueprints = 0;
  int64_t uselessCards = 0;  // cards that their heroes can't use any more
  std::map<std::string, int64_t> purse;

  // On this day
  std::map<std::string, int64_t> earned;
  std::vector<std::string> news;  // what he never had before
  // Experience that his battles earned, and how much of it he didn't get because the experience pool was empty
  int64_t experience = 0, emptied = 0;
  int64_t fullSlots = 0;  // battles whose crate tokens were lost in part or whole, as all crate slots were full
};

class Saver {
 public:
  explicit Saver(Habits habits);
  void live();

  std::map<std::string, int64_t> wages();  // what his clan's wars have brought him, by currency

  const Habits habits;
  std::vector<SavedDay> days;

 private:
  bool ask(const std::string& request, const Form& form = {});              // false: refused, and nothing has happened
  bool buy(const std::string& request, const json& price, Form form = {});  // if he can pay for it

  void fight();
  void begin(const std::string& battle, const std::string& hero, const std::string& mode);
  void end(const std::string& battle, const std::string& hero, const std::string& mode, int place, int eliminations,
           Form form);
  void report(const std::string& hero, const std::string& mode, int place, int eliminations, const Form& form);
  void loseAtOnce(const std::string& hero, const std::string& mode);
  std::string leastLoved() const;  // his hero with the fewest trophies
  void joinBestClan();
  void countWaste(const json& result);
  Form deedsOf(int eliminations, bool isWon);  // what a battle with this result adds to his assignments

  void takeAll();
  void takeProgress();  // rewards for levels, trophy road, pass, mastery and the last season's rank
  void takeTasks();
  void takeGifts();
  void tendCrates();

  void spend();
  bool raiseHeroes();
  bool openPath(const std::string& hero, int64_t levels, bool isWhole);
  void raiseGear(int64_t most);
  void takeDeals(QV::Server::Currency currency);
  void spendGold();
  void spendRest();

  std::vector<std::string> heroesByLove() const;  // the hero of the highest level first
  int64_t has(const std::string& currency) const { return numberAt(m_Record["wallet"]["c"], currency.c_str()); }
  std::set<std::string> possessions() const;
  void note();

  Requests m_Server{"", ""};
  json m_Record;
  int64_t m_Now;
  int m_Battles = 0;
  // For a player who loses battles on purpose (Trick): seconds that he saved by skipping ordinary battles, minus those
  // that he has spent on lost ones.
  int64_t m_SavedSeconds = 0;
  std::set<std::string> m_Known;
  SavedDay m_Today;
  std::vector<std::pair<std::string, int>> m_Pushes;
  std::vector<ChannelLine> m_Lines;
  std::mt19937 m_Luck{habits.luck};
};
