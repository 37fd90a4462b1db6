#include <list>

#include "framework/core/SoundEntry.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/ColoredParticles.h"
#include "framework/gui/Window.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/crates/RewardEffects.h"
#include "game/gui/models/CrateImage.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;
using Rewards = std::vector<RewardDataRaw>;

// What the player was given, one page after the other, and after several things all of them at once. A crate has a
// page of its own: it opens, and what was in it follows. It may come before that is known; then it stands and waits.
class RewardDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  void Construct(Meta::LegendsManager& heroes, Meta::PlayerManager& playerManager) {
    m_LegendsManager = heroes;
    m_PlayerManager = playerManager;
  }

  void ShowFor(const Events::RewardsGranted& granted) {
    add(granted.rewards, granted.title, m_Pages.end());
    if (!m_Pages.empty()) ShowDialog();
  }
  void ShowFor(const Events::PurchaseCompletedForGui& bought) {
    if (bought.success()) ShowFor(Events::RewardsGranted{bought.rewards, ""});
  }
  void ShowFor(const Events::LootboxOpenedEvent& opened) {
    auto page = closedCrate(opened.lootboxId);
    if (page == m_Pages.end()) page = m_Pages.insert(page, {.crate = opened.lootboxId});
    if (opened.rewards) {
      page->isKnown = true;
      add(*opened.rewards, CratesGui::GetName(opened.lootboxId, true, *m_Localization), std::next(page));
      if (page == m_Pages.begin() && m_IsCrateStanding) openCrate();
    }
    ShowDialog();
  }

  void FirstInitialize() override {
    OnEvent<Events::LootboxOpeningFailed>()
        .Subscribe(this, [this](auto& failed) { forget(closedCrate(failed.lootboxId)); })
        .AddTo(lifeTimeDisposables);
  }
  void Initialize() override {
    if (m_Pages.empty()) return;
    const Page& page = m_Pages.front();
    const bool isCrate = page.isCrate(), isAll = page.isAll();
    m_Alone->setActive(!isAll);
    m_All->object().setActive(isAll);
    m_Crate->object().setActive(isCrate);
    if (isAll) showAll(page);
    else if (isCrate) showCrate(page);
    else showReward(page);
    m_Skip->setActive(!isCrate && !isAll && page.left + page.before > 0 && m_CanSkip);
    m_Remaining->object().setActive(!isCrate && !isAll && page.left > 0);
    m_Remaining->setText(NumberFormatting::Format(page.left));
    m_Tap->setActive(!isAll && !isCrate);
  }
  void onEnabled() override {
    m_CanSkip = m_PlayerManager->data.IsTutorialCompleted(Meta::TutorialId::FirstMultiRewardOpened);
    GUIDialog::onEnabled();
    m_Turning = turnBy(*m_Rays, {0, 0, 360}, 50).ease(Ease::Linear).loops(-1).unscaled();
    reveal();
  }
  void onDisabled() override {
    m_Turning.kill();
    m_Reveal.kill();
    GUIDialog::onDisabled();
  }

  void next() {
    constexpr double LEAST = 0.5;   // so that a hasty second tap takes no present away unseen
    constexpr double PATIENCE = 8;  // with a crate whose answer doesn't come
    const double since = Time::unscaledNow() - m_RevealedAt;
    if (m_Pages.empty() || since < LEAST) return;
    const bool isClosed = m_Pages.front().isCrate() && !m_Pages.front().isKnown;
    if (!isClosed || since > PATIENCE) forget(m_Pages.begin());
  }
  void skip() {  // to all of them
    while (m_Pages.size() > 1 && !m_Pages.front().isAll()) m_Pages.pop_front();
    begin();
  }
  void OnBack() override { next(); }
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Rays, m_Glow, m_Thing, m_Crate, m_Hero, m_Reward, m_Flash, m_Veil, m_Burst, m_Ribbon, m_Title, m_Kind,
         m_Name, m_Amount, m_Had, m_Around, m_CardsProgress, m_Hexes, m_Alone, m_All, m_Boxes, m_Skip, m_Remaining,
         m_Tap, m_RaritySounds, m_CrateAppearSound, m_CrateShakeOpenJumpSound, m_ShowAllRewardsSound)

 private:
  struct Page {  // a crate, one reward, or all of them
    std::string crate;
    bool isKnown = false;  // what is in the crate
    RewardDataRaw reward;
    RewardLook look;
    std::string occasion;      // for which it was given; may be none
    int before = 0, left = 0;  // rewards of the same occasion
    Rewards all;
    bool isCrate() const { return !crate.empty(); }
    bool isAll() const { return !all.empty(); }
  };
  using Pages = std::list<Page>;

  // A crate among them comes by an event of its own.
  void add(const Rewards& rewards, const std::string& occasion, Pages::iterator before) {
    std::vector<Page> pages;
    for (const RewardDataRaw& reward : rewards) {
      if (reward.type == RewardType::Lootbox) continue;
      if (auto look = RewardLook::of(reward, *m_LegendsManager))
        pages.push_back({.reward = reward, .look = *look, .occasion = occasion});
    }
    const int count = int(pages.size());
    for (int i = 0; i < count; i++) {
      pages[size_t(i)].before = i;
      pages[size_t(i)].left = count - 1 - i;
      m_Pages.insert(before, pages[size_t(i)]);
    }
    if (count < 2) return;
    std::stable_sort(pages.begin(), pages.end(),
                     [](const Page& a, const Page& b) { return a.look.importance > b.look.importance; });
    Page all{.occasion = occasion};
    for (const Page& page : pages) all.all.push_back(page.reward);
    m_Pages.insert(before, std::move(all));
  }
  Pages::iterator closedCrate(const std::string& id) {
    return std::find_if(m_Pages.begin(), m_Pages.end(),
                        [&](const Page& page) { return page.isCrate() && page.crate == id && !page.isKnown; });
  }
  void forget(Pages::iterator page) {
    if (page == m_Pages.end()) return;
    const bool isSeen = page == m_Pages.begin();
    m_Pages.erase(page);
    if (isSeen) begin();
  }
  void begin() {
    if (m_Pages.empty()) return HideDialog();
    Initialize();
    reveal();
  }

  // ---- What stands on a page

  void showCrate(const Page& page) {
    setLight(CratesGui::GetGuiColor(page.crate));
    m_Title->setText(CratesGui::GetName(page.crate, true, *m_Localization));
    m_Crate->show(page.crate);
    for (auto* text : {m_Kind.get(), m_Name.get(), m_Amount.get(), m_Had.get()}) text->setText("");
    m_Hero->object().setActive(false);
    m_Reward->object().setActive(false);
    m_CardsProgress->object().setActive(false);
    m_Around->object().setActive(false);
  }
  void showReward(const Page& page) {
    const RewardLook& look = page.look;
    setLight(look.color);
    m_Title->setText(page.occasion.empty() ? look.title : page.occasion);
    m_Kind->setText(look.kind.empty() ? (look.name == look.title ? "" : look.title) : look.kind + " · " + look.title);
    m_Name->setText(look.name);
    m_Amount->setText(look.amountText());
    m_Had->setText(look.converted ? Text("ID_YouHaveThisAlready") : "");
    const bool isHero = look.hero && !look.converted;
    m_Hero->object().setActive(isHero);
    if (isHero) m_Hero->show(*look.hero);
    m_Reward->object().setActive(!isHero);
    m_Reward->show(look);
    m_Around->object().setActive(true);
    m_CardsProgress->object().setActive(cardsOf(page) != nullptr);
  }
  void showAll(const Page& page) {
    setLight(*paletteColor("epic"));
    m_Title->setText(Text("ID_AllRewards"));
    m_Boxes->show<RewardBoxGui>(page.all);
  }
  void setLight(Color color) {
    m_Ribbon->setColor(color);
    m_Glow->setShadowColor(color.withAlpha(0.8f));
    m_Veil->get<Image>()->setColor(mix(color, Color(), 0.5f));
    for (auto& hex : m_Hexes) hex->setColor(color);
  }
  const Meta::PlayerLegend* cardsOf(const Page& page) const {
    return page.reward.type == RewardType::HeroCard ? m_LegendsManager->GetPlayerLegend(page.reward.param) : nullptr;
  }

  // ---- How it comes

  void reveal() {
    if (m_Pages.empty()) return;
    m_RevealedAt = Time::unscaledNow();
    m_IsCrateStanding = false;
    m_Reveal.kill();
    m_Flash->setAlpha(0);
    m_Thing->object().setLocalScale(Vector3::one());
    m_Thing->setAlpha(1);
    for (auto* text : {m_Title.get(), m_Name.get(), m_Amount.get(), m_Had.get()})
      text->object().setLocalScale({0, 0, 1});
    for (auto& hex : m_Hexes) hex->setAlpha(0);
    const Page& page = m_Pages.front();
    page.isCrate() ? revealCrate() : page.isAll() ? revealAll() : revealReward(page);
    if (m_Veil->alpha() > 0) fadeTo(*m_Veil, 0, 0.4f).unscaled();
    m_Reveal.unscaled();
  }

  void revealCrate() {
    constexpr float STANDS = 0.6f;
    play(m_CrateAppearSound);
    m_Reveal = Sequence(this)
                   .insert(CrateImage::FALL, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .callAt(CrateImage::FALL + STANDS, [this] {
                     m_IsCrateStanding = true;
                     if (m_Pages.front().isKnown) openCrate();
                   });
  }
  void openCrate() {
    constexpr float BRIGHT = 0.2f;
    play(m_CrateShakeOpenJumpSound);
    m_Crate->open(CratesGui::GetGuiContrastColor(m_Pages.front().crate));
    m_Reveal.kill();
    m_Reveal = Sequence(this)
                   .insert(CrateImage::OPEN - 2 * BRIGHT, fadeTo(*m_Flash, 1, BRIGHT))
                   .insert(CrateImage::OPEN - BRIGHT, fadeTo(*m_Veil, 1, BRIGHT))
                   .callAt(CrateImage::OPEN, [this] { forget(m_Pages.begin()); });
    m_Reveal.unscaled();
  }

  void revealReward(const Page& page) {
    constexpr float LANDS = 0.5f;
    if (page.left > 0 && !m_PlayerManager->data.IsTutorialCompleted(Meta::TutorialId::FirstMultiRewardOpened))
      m_PlayerManager->data.CompleteTutorial(Meta::TutorialId::FirstMultiRewardOpened);  // the next ones can be skipped
    play(m_RaritySounds[size_t(std::clamp(page.look.rarity, 0, int(m_RaritySounds.size()) - 1))]);
    m_Thing->setAlpha(0);
    m_Thing->object().setLocalScale({4, 4, 1});
    m_Reveal = Sequence(this)
                   .insert(0.1f, scaleTo(m_Thing->object(), 1, 0.4f).ease(Ease::InQuad))
                   .insert(0.1f, fadeTo(*m_Thing, 1, 0.25f))
                   .insert(0.2f, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .insert(LANDS - 0.05f, fadeTo(*m_Flash, 1, 0.06f))
                   .callAt(LANDS, [this] { land(); })
                   .insert(LANDS + 0.05f, fadeTo(*m_Flash, 0, 0.35f))
                   .insert(LANDS + 0.15f, scaleTo(m_Name->object(), 1, 0.35f).ease(Ease::OutBack, 3))
                   .insert(LANDS + 0.3f, scaleTo(m_Amount->object(), 1, 0.35f).ease(Ease::OutBack, 3))
                   .insert(LANDS + 0.45f, scaleTo(m_Had->object(), 1, 0.3f).ease(Ease::OutBack));
    for (size_t i = 0; i < m_Hexes.size(); i++) ring(*m_Hexes[i], LANDS + 0.16f * float(i));
    const bool isMoney = page.reward.type == RewardType::Currency;
    if (page.look.converted) m_Around->show(page.look.converted->currency, page.look.converted->amount, LANDS + 0.2f);
    else m_Around->show(isMoney ? page.look.sprite : "", page.look.amount, LANDS);
    if (const Meta::PlayerLegend* hero = cardsOf(page)) showCards(*hero);
  }
  void ring(Image& hex, float at) {
    constexpr float SECONDS = 1.1f, LARGEST = 4.5f;
    hex.object().setLocalScale({0.4f, 0.4f, 1});
    m_Reveal.insert(at, fadeTo(hex, 0.7f, 0.1f))
        .insert(at, scaleTo(hex.object(), LARGEST, SECONDS).ease(Ease::OutQuad))
        .insert(at + 0.3f, fadeTo(hex, 0, SECONDS - 0.3f));
  }
  // The record has all cards by now, also those that are still to be revealed.
  void showCards(const Meta::PlayerLegend& hero) {
    int cards = hero.heroCards();
    for (const Page& page : m_Pages)
      if (cardsOf(page) == &hero) cards -= page.reward.amount;
    m_CardsProgress->show(std::max(cards, 0), hero.GetCardsToLevelUp(), m_Pages.front().reward.amount, hero.level(),
                          m_Thing->object().position());
  }
  void land() {
    m_Burst->StartPlay(m_Pages.front().look.color, paletteColor("white"));
    if (m_Hero->isActive()) m_Hero->cheer();
  }

  void revealAll() {
    play(m_ShowAllRewardsSound);
    m_All->setAlpha(0);
    m_Reveal = Sequence(this)
                   .insert(0, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .insert(0, fadeTo(*m_All, 1, 0.25f));
  }
  void play(const SoundEntryBase* sound) {
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, true, 3);
  }

  Pages m_Pages;  // the first one is seen
  bool m_IsCrateStanding = false, m_CanSkip = false;
  double m_RevealedAt = 0;
  Tween m_Turning;
  Sequence m_Reveal;

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Object> m_Rays, m_Alone, m_Skip, m_Tap;
  Ref<Group> m_Thing, m_Flash, m_Veil, m_All;
  Ref<CrateImage> m_Crate;
  Ref<HeroImage> m_Hero;
  Ref<RewardGui> m_Reward;
  Ref<Image> m_Glow, m_Ribbon;
  std::vector<Ref<Image>> m_Hexes;
  Ref<ColoredParticles> m_Burst;
  Ref<CurrencyParticlesEffectGui> m_Around;
  Ref<BigHeroCardsProgressGui> m_CardsProgress;
  Ref<RowList> m_Boxes;
  Ref<Label> m_Title, m_Kind, m_Name, m_Amount, m_Had, m_Remaining;
  std::vector<Ref<SoundEntryBase>> m_RaritySounds;
  Ref<SoundEntryBase> m_CrateAppearSound, m_CrateShakeOpenJumpSound, m_ShowAllRewardsSound;
};
COMPONENT(RewardDialog)
OPERATION(RewardDialog, next)
OPERATION(RewardDialog, skip)
OPENED_BY(RewardDialog, Events::RewardsGranted)
OPENED_BY(RewardDialog, Events::PurchaseCompletedForGui)
OPENED_BY(RewardDialog, Events::LootboxOpenedEvent)

}  // namespace QV::Gui
