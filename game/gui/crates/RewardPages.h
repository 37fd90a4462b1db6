#pragma once
#include <list>

#include "game/gui/widgets/RewardLook.h"

namespace QV::Gui {

struct RewardPage {  // a page with a crate, with one reward, or with all rewards together
  std::string crate;
  bool isKnown = false;  // for a crate: whether the server has told what is in it
  Server::RewardDataRaw reward;
  RewardLook look;
  std::string occasion;      // why the reward was given; may be empty
  int before = 0, left = 0;  // how many rewards of the same occasion come before and after this one
  std::vector<Server::RewardDataRaw> all;

  bool isCrate() const { return !crate.empty(); }
  bool isClosed() const { return isCrate() && !isKnown; }
  bool isAll() const { return !all.empty(); }
  // The hero whose cards this page shows; nullptr: it shows no cards.
  const Meta::PlayerLegend* cardsOf(const Meta::LegendsManager& heroes) const;
};

// The pages that show what the player was given: one for each reward, then one with all of them if there are several. A
// crate has a page of its own, which comes first, and may be shown before it is known what is in the crate.
class RewardPages {
 public:
  using Rewards = std::vector<Server::RewardDataRaw>;
  explicit RewardPages(const Meta::LegendsManager& heroes) : m_Heroes(heroes) {}

  bool empty() const { return m_Pages.empty(); }
  const RewardPage& front() const { return m_Pages.front(); }  // the page that is on the screen
  void add(const Rewards& rewards, const std::string& occasion, bool isAtOnce) {
    insert(m_Pages.end(), rewards, occasion, isAtOnce);
  }
  void announce(const std::string& crate);
  void open(const std::string& crate, const Rewards& rewards, const std::string& name);
  bool takeBack(const std::string& crate);  // removes a crate whose opening failed; true: its page was on the screen
  void next();
  void skip();  // goes to the page with all rewards

  const RewardLook* bestOfCrate() const;  // its rarest reward; nullptr: the crate on the screen is empty
  int cardsToCome(const Meta::PlayerLegend& hero) const;

 private:
  using Pages = std::list<RewardPage>;
  Pages::iterator closed(const std::string& crate);
  void insert(Pages::iterator before, const Rewards& rewards, const std::string& occasion, bool isAtOnce = false);
  Pages m_Pages;
  const Meta::LegendsManager& m_Heroes;
};

}  // namespace QV::Gui
