/*
 * Keeps the queue of pages that the reward dialog goes through, with the page in view at the
 * front. A crate is announced as a closed page, and once its contents are known, its rewards are
 * inserted right behind it. Closed crates give way to pages that can be shown.
 */
#include "game/gui/crates/RewardPages.h"

#include "game/heroes/HeroRewards.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

const Meta::PlayerLegend* RewardPage::cardsOf(const Meta::LegendsManager& heroes) const {
  return reward.type == RewardType::HeroCard ? heroes.GetPlayerLegend(reward.param) : nullptr;
}

// Of several closed crates with the same id the first is taken, so they are filled in the order
// they came.
RewardPages::Pages::iterator RewardPages::closed(const std::string& crate) {
  return std::ranges::find_if(m_Pages, [&](const RewardPage& page) { return page.isClosed() && page.crate == crate; });
}
void RewardPages::announce(const std::string& crate) { m_Pages.push_back({.crate = crate}); }
void RewardPages::open(const std::string& crate, const Rewards& rewards, const std::string& name) {
  // A crate whose page has already been dropped gets a new one at the end.
  if (closed(crate) == m_Pages.end()) announce(crate);
  auto page = closed(crate);
  page->isKnown = true;
  insert(std::next(page), rewards, name);
}
bool RewardPages::takeBack(const std::string& crate) {
  auto page = closed(crate);
  if (page == m_Pages.end()) return false;
  const bool isSeen = page == m_Pages.begin();
  if (isSeen) next();
  else m_Pages.erase(page);
  return isSeen;
}

// A crate whose contents aren't known yet comes after all pages that can be shown.
void RewardPages::next() {
  m_Pages.pop_front();
  // Closed A, closed B and reward R become R, A, B. If all pages are closed, they stay as they
  // are.
  const auto open = std::ranges::find_if_not(m_Pages, &RewardPage::isClosed);
  if (open != m_Pages.end()) m_Pages.splice(m_Pages.end(), m_Pages, m_Pages.begin(), open);
}
void RewardPages::skip() {
  while (m_Pages.size() > 1 && !front().isAll()) next();
}

// A crate among the rewards gets no page here: LootboxOpenedEvent brings its pages.
void RewardPages::insert(Pages::iterator before, const Rewards& rewards, const std::string& occasion, bool isAtOnce) {
  std::vector<RewardPage> pages;
  for (const RewardDataRaw& reward : rewards) {
    if (reward.type == RewardType::Lootbox) continue;
    auto look = RewardLook::of(reward, m_Heroes);
    if (!look) continue;
    look->isOwned = false;  // the player owns it, but only because he has just been given it
    pages.push_back({.reward = reward, .look = *look, .occasion = occasion});
  }
  const int count = int(pages.size());
  // Only rewards that got a page are counted, and this happens before the sorting below, so the
  // single pages keep the given order.
  for (int i = 0; i < count; i++) {
    pages[size_t(i)].before = i;
    pages[size_t(i)].left = count - 1 - i;
    if (!isAtOnce) m_Pages.insert(before, pages[size_t(i)]);
  }
  // A lone reward needs no summary, unless it is shown at once and has no page of its own.
  if (count < (isAtOnce ? 1 : 2)) return;
  std::ranges::stable_sort(pages, std::greater(), [](const RewardPage& page) { return page.look.importance; });
  RewardPage all{.occasion = occasion};
  for (const RewardPage& page : pages) all.all.push_back(page.reward);
  m_Pages.insert(before, std::move(all));
}

const RewardLook* RewardPages::bestOfCrate() const {
  const RewardLook* best = nullptr;
  for (auto page = std::next(m_Pages.begin()); page != m_Pages.end(); ++page) {
    if (page->isCrate() || page->isAll()) break;
    if (!best || page->look.rarity > best->rarity) best = &page->look;
    // A crate with a single reward has no summary page behind it, so without this the search would
    // run on into the next series.
    if (page->left == 0) break;
  }
  return best;
}
int RewardPages::cardsToCome(const Meta::PlayerLegend& hero) const {
  int cards = 0;
  for (const RewardPage& page : m_Pages)
    if (page.cardsOf(m_Heroes) == &hero) cards += Meta::keptCards(page.reward);
  return cards;
}

}  // namespace QV::Gui
