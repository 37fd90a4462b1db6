/*
 * Shows the player's new rewards one page at a time, taken from the front of the queue in
 * RewardPages. The ShowFor overloads fill the queue and open the dialog; Initialize() puts the
 * front page's texts, pictures and colours in place, and reveal() then animates them, so it has to
 * come second. Turning a page drops the front one and runs both steps again through begin(), until
 * an empty queue leads to leave(). Taps, server events and animations meet in m_Reveal,
 * m_RevealedAt, m_LandsAt and m_IsCrateStanding, which have to stay in step with the front page.
 */
#include "framework/device/SoundEntry.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/ColoredParticles.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/crates/RewardEffects.h"
#include "game/gui/crates/RewardPages.h"
#include "game/gui/models/CrateImage.h"
#include "game/gui/models/LookImage.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {
using Server::RewardType;
using Page = RewardPage;

// Reveals what the player was given. A crate opens as soon as its contents are known; until then it stands and waits.
class RewardDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  NEEDS(m_LegendsManager, m_PlayerManager, m_XpPoolManager)
  void Construct() { m_Pages.emplace(*m_LegendsManager); }

  void ShowFor(const Events::RewardsGranted& granted) {
    m_Pages->add(granted.rewards, granted.title, granted.isAtOnce);
    if (!m_Pages->empty()) ShowDialog();
  }
  void ShowFor(const Events::PurchaseCompletedForGui& bought) {
    if (bought.success() && !bought.rewards.empty()) ShowFor(Events::RewardsGranted{bought.rewards, ""});
  }
  // The event may come without rewards, which only puts up a waiting crate, and again with them,
  // which fills that crate's page.
  void ShowFor(const Events::LootboxOpenedEvent& opened) {
    const std::string& crate = opened.lootboxId;
    if (opened.rewards) m_Pages->open(crate, *opened.rewards, CratesGui::GetName(crate, true, *m_Localization));
    else m_Pages->announce(crate);
    // A crate that already stands and waits has to be opened from here, as its own animation is
    // over. If it is still falling, revealCrate() finds the contents itself once it has landed.
    if (m_IsCrateStanding && !m_Pages->front().isClosed()) openCrate();
    ShowDialog();
  }

  void FirstInitialize() override {
    // The height is read once, before any floating has moved m_Thing, so that each page can start
    // from it again.
    m_Rest = m_Thing->object().rect()->anchoredPosition().y;
    OnEvent<Events::LootboxOpeningFailed>()
        .Subscribe(this,
                   [this](auto& failed) {
                     // takeBack() is true only if the crate was the page in view. A crate further
                     // back vanishes without disturbing the current animation.
                     if (m_Pages->takeBack(failed.lootboxId)) begin();
                   })
        .addTo(lifeTimeDisposables);
  }
  void Initialize() override {
    if (m_Pages->empty()) return;
    const Page& page = m_Pages->front();
    const bool isCrate = page.isCrate(), isAll = page.isAll();
    m_Alone->setActive(!isAll);
    m_All->object().setActive(isAll);
    m_Crate->object().setActive(isCrate);
    if (isAll) showAll(page);
    else if (isCrate) showCrate(page);
    else showReward(page);
    // Skipping makes sense only within a series. Three rewards have before 0, 1, 2 and left 2, 1,
    // 0, so each sum is 2 and the button stays to the last; a single reward has 0 + 0 and no
    // button.
    m_Skip->setActive(!isCrate && !isAll && page.left + page.before > 0 && m_CanSkip);
    m_Remaining->object().setActive(!isCrate && !isAll && page.left > 0);
    m_Remaining->setText(NumberFormatting::Format(page.left));
    m_Tap->setActive(!isAll && !isCrate);
  }
  void onEnabled() override {
    // This is read before reveal(), because revealReward() may complete the tutorial. So the skip
    // button doesn't turn up halfway through the player's first series, but when the dialog is
    // next enabled.
    m_CanSkip = m_PlayerManager->data.IsTutorialCompleted(Meta::TutorialId::FirstMultiRewardOpened);
    GUIDialog::onEnabled();
    m_Turning = turnBy(m_Rays->object(), {0, 0, 360}, 50).ease(Ease::Linear).loops(-1).unscaled();
    reveal();
  }
  void onDisabled() override {
    // The turning and the floating loop without end, and the callbacks of m_Reveal would go on
    // turning pages, so all three have to be stopped by hand.
    for (Tween* tween : {&m_Turning, &m_Floating, static_cast<Tween*>(&m_Reveal)}) tween->kill();
    m_Rain->Stop(true);
    GUIDialog::onDisabled();
  }

  void tap() {  // the page with all rewards is closed by its button only, as a hasty tap would close it unread
    if (m_Pages->empty() || !m_Pages->front().isAll()) next();
  }
  // One tap does one thing, and the order of the checks decides which: ignored if too early, leave
  // if nothing is left, finish a reward in flight, wait for a closed crate, and only then turn the
  // page.
  void next() {
    constexpr double LEAST = 0.3;   // seconds that a reward stays at least, so that a hasty second tap skips none
    constexpr double PATIENCE = 8;  // seconds after which a tap leaves a crate whose contents the server hasn't sent
    const double now = Time::unscaledNow(), since = now - m_RevealedAt;
    if (since < LEAST) return;
    if (m_Pages->empty()) return leave();
    if (now < m_LandsAt) {  // the reward hasn't landed yet: the tap shows it at once
      // Moving m_RevealedAt as well starts the 0.3 seconds anew, so the reward that has just been
      // brought forward stays for a moment. With m_LandsAt at now, the next tap no longer counts
      // as one in flight.
      m_LandsAt = m_RevealedAt = now;
      return m_Reveal.complete();
    }
    const Page& page = m_Pages->front();
    if (page.isClosed() && since < PATIENCE) return;
    // A tap skips the rest of the crate's animation. The crate's light covers the jump to the first reward.
    if (page.isCrate() && page.isKnown) m_Veil->setAlpha(1);
    turnPage();
  }
  void skip() {
    m_Pages->skip();
    begin();
  }
  // Unlike a tap, this also closes the page with all rewards.
  void OnBack() override { next(); }
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Rays, m_Glow, m_Rain, m_Thing, m_Crate, m_Hero, m_Look, m_Reward, m_Flash, m_Veil, m_Burst, m_Ribbon,
         m_Occasion, m_Title, m_Kind, m_Name, m_Amount, m_Had, m_Around, m_CardsProgress, m_Hexes, m_Alone, m_All,
         m_Boxes, m_Skip, m_Remaining, m_Tap, m_RaritySounds, m_ChargeSounds, m_CrateAppearSound,
         m_CrateShakeOpenJumpSound, m_ShowAllRewardsSound, m_ContinueButtonSound, m_Go)

 private:
  void leave() {
    m_EventAggregator->Publish(Events::RewardsSeen());
    HideDialog();
  }
  void turnPage() {
    m_Pages->next();
    begin();
  }
  void begin() {
    // With no page left, reveal() isn't reached to clear this. A LootboxOpenedEvent that comes
    // afterwards would then call openCrate() before its crate has been revealed.
    m_IsCrateStanding = false;
    m_Reveal.kill();  // otherwise the animation would go on with a page that is gone, while the dialog closes
    if (m_Pages->empty()) return leave();
    Initialize();
    reveal();
  }

  // ---- What stands on a page

  void showCrate(const Page& page) {
    setLight(CratesGui::GetGuiColor(page.crate));
    m_Title->setText(CratesGui::GetName(page.crate, true, *m_Localization));
    m_Crate->show(CratesGui::GetMesh(page.crate));
    m_Occasion->setText("");
    // The crate shares these texts with the rewards, so whatever the previous reward left in them
    // is emptied.
    for (Label* text : words()) text->setText("");
    for (Component* part :
         std::initializer_list<Component*>{&*m_Hero, &*m_Look, &*m_Reward, &*m_CardsProgress, &*m_Around})
      part->object().setActive(false);
  }
  void showReward(const Page& page) {
    const RewardLook& look = page.look;
    setLight(look.color);
    // A HeroSkin reward with an amount of 0 or less is announced as an unlocked hero, not as a
    // skin.
    m_Title->setText(page.reward.type != RewardType::HeroSkin
                         ? look.title
                         : translated(page.reward.amount > 0 ? "ID_HeroSkin" : "ID_HeroUnlocked"));
    m_Occasion->setText(page.occasion);
    m_Kind->setText(look.kind);
    m_Kind->setColor(mix(look.color, Color(), 0.35f));
    m_Name->setText(look.name == look.title ? "" : look.name);
    m_Amount->setText(look.amountText());
    m_Had->setText(noteOf(page));
    // revealReward() gives an empty text no turn in its animation either, so all four have to be
    // set before this.
    for (Label* text : words()) text->object().setActive(!text->text().empty());
    showThing(page);
    m_Around->object().setActive(true);
    // Cards of a hero who isn't found yet get no progress bar; noteOf() tells their number
    // instead.
    const Meta::PlayerLegend* collected = page.cardsOf(*m_LegendsManager);
    m_CardsProgress->object().setActive(collected && collected->isFound());
  }
  // Heroes, trails and things whose mesh lies on no card or plate (`ground`) are shown as 3D models, if they are new to
  // the player. All other rewards are shown as pictures.
  void showThing(const Page& page) {
    const RewardLook& look = page.look;
    // A converted reward is one the player gets something else for, so it falls through to the
    // picture, whatever mesh or hero it has.
    const bool isNew = !look.converted, isHero = isNew && look.hero;
    const bool isTrail = isNew && page.reward.type == RewardType::Trail;
    const bool isThing = isNew && !isHero && !look.mesh.empty() && look.ground.empty();
    m_Hero->object().setActive(isHero);
    m_Look->object().setActive(isTrail || isThing);
    m_Reward->object().setActive(!isHero && !isTrail && !isThing);
    if (isHero) m_Hero->show(*look.hero);
    else if (isTrail) m_Look->showTrail(page.reward.param, m_LegendsManager->selected->skinName());
    else if (isThing) m_Look->showThing(look.mesh, 160, look.isPair);
    else m_Reward->show(look);
  }
  // This is also the order in which the texts pop up.
  std::array<Label*, 4> words() const { return {m_Kind.get(), m_Name.get(), m_Amount.get(), m_Had.get()}; }
  // There is room for one note, so the first case that fits wins: a conversion, then an effect, a
  // locked hero, waiting cards, and last the number of XP doublers.
  std::string noteOf(const Page& page) const {
    if (page.look.converted)
      return translated(page.reward.type == RewardType::HeroCard ? "ID_EnoughHeroCards" : "ID_YouHaveThisAlready");
    if (!page.look.effect.empty()) return page.look.effect;
    const auto* hero = page.look.hero ? m_LegendsManager->GetPlayerLegend(page.reward.param) : nullptr;
    if (hero && page.reward.amount < 1 && !hero->isOwned())
      return translated("ID_HeroXCardsWillNowDropDescriptionYColored", hero->name(),
                        Graphic::ColorPreset::hex(page.look.color).substr(1));
    const Meta::PlayerLegend* collected = page.cardsOf(*m_LegendsManager);
    if (collected && !collected->isFound())  // the cards wait until the hero is found
      return translated("ID_Locked") + " · " +
             translated("ID_YouNowHaveX", NumberFormatting::Format(collected->heroCards()));
    if (page.reward.type != RewardType::XpDoubler || !m_XpPoolManager) return "";
    return translated("ID_YouNowHaveX", NumberFormatting::Format(m_XpPoolManager->xpDoublerAvailable()));
  }
  void showAll(const Page& page) {
    setLight(*paletteColor("epic"));
    m_Title->setText(translated("ID_AllRewards"));
    m_Occasion->setText(page.occasion);
    // The boxes have to be there before gather() measures them.
    m_Boxes->show<RewardBoxGui>(page.all);
    gather(int(page.all.size()));
  }
  // If there are only a few rewards, their boxes lie in the middle, where each reward was seen before.
  void gather(int count) {
    constexpr int COLUMNS = 4;
    // BEFORE: the least room above the boxes. LIFT: how much of the free height is added to it. That is less than half,
    // so the boxes stand a bit above the middle.
    constexpr float BEFORE = 30, LIFT = 0.4f;
    // Without a box, placeOf() would be asked for index -1.
    if (count == 0) return;
    engine::Rect& boxes = *m_Boxes->object().rect();
    // The lift of an earlier list is taken away first, or it would be measured as part of the
    // boxes. With a parent 1000 high and boxes of 500, 500 are free, and 30 + 200 = 230 go above
    // them. A list higher than its parent has a negative room and keeps the plain 30.
    m_Boxes->setEnds(BEFORE, m_Boxes->after());
    const float room = m_Boxes->object().parent()->rect()->size().y - boxes.size().y;
    m_Boxes->setEnds(BEFORE + std::max(room * LIFT, 0.f), m_Boxes->after());
    // Only the first row counts: two boxes are centred between the left edge of box 0 and the
    // right edge of box 1, while six use box 3, the end of a full row.
    const float middle = (m_Boxes->placeOf(0).min.x + m_Boxes->placeOf(std::min(count, COLUMNS) - 1).max.x) / 2;
    boxes.setAnchoredPosition({-middle, boxes.anchoredPosition().y});
  }
  // Only colours change here. How strongly the veil and the rays show is set through the alpha of
  // their groups, so a veil that covers the screen goes on covering it when the next page brings a
  // new colour.
  void setLight(Color color) {
    m_Ribbon->setColor(color);
    m_Glow->setShadowColor(color.withAlpha(0.8f));
    m_Veil->get<Image>()->setColor(mix(color, Color(), 0.6f));
    for (auto* ray : m_Rays->object().all<Image>()) ray->setColor(mix(color, Color(), 0.4f).withAlpha(0.36f));
    for (auto& hex : m_Hexes) hex->setColor(color);
  }
  // ---- How a page is revealed

  void reveal() {
    if (m_Pages->empty()) return leave();  // the crate's opening failed before the dialog came, so no page is left
    m_RevealedAt = Time::unscaledNow();
    // Only revealReward() sets a landing time. A leftover one would make next() treat a crate as a
    // reward in flight.
    m_LandsAt = 0;
    m_IsCrateStanding = false;
    // The running animations are stopped before the values below are reset, otherwise they would
    // overwrite them.
    m_Reveal.kill();
    m_Floating.kill();
    m_Rain->Stop(false);
    m_Flash->setAlpha(0);
    m_Rays->setAlpha(DIM);
    m_Glow->object().setLocalScale(Vector3::one());
    // A quake that was cut short leaves the page off its place.
    m_Alone->rect()->setAnchoredPosition({});
    m_Thing->object().rect()->setAnchoredPosition({0, m_Rest});
    m_Thing->object().setLocalScale(Vector3::one());
    m_Thing->setAlpha(1);
    m_Title->object().setLocalScale({0, 0, 1});
    for (Label* text : words()) text->object().setLocalScale({0, 0, 1});
    for (auto& hex : m_Hexes) hex->setAlpha(0);
    const Page& page = m_Pages->front();
    page.isCrate() ? revealCrate() : page.isAll() ? revealAll() : revealReward(page);
    // The veil is still closed if the page before was an opened crate, and now uncovers its first
    // reward.
    if (m_Veil->alpha() > 0) fadeTo(*m_Veil, 0, 0.4f).unscaled();
    // The animation has to run on the same clock as m_RevealedAt and m_LandsAt, which don't follow
    // the game's time scale.
    m_Reveal.unscaled();
  }

  // The crate hits the ground at FALL, and 0.7 seconds later it is ready to open. If its contents
  // aren't known by then, m_IsCrateStanding stays true and the LootboxOpenedEvent opens it.
  void revealCrate() {
    constexpr float STANDS = 0.7f;
    play(m_CrateAppearSound);
    m_Reveal = Sequence(this)
                   .insert(CrateImage::FALL, quake(*m_Alone->rect(), 26))
                   .insert(CrateImage::FALL, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .callAt(CrateImage::FALL + STANDS, [this] {
                     m_IsCrateStanding = true;
                     if (m_Pages->front().isKnown) openCrate();
                   });
  }
  void openCrate() {
    constexpr float FILLS = 0.22f;
    // Cleared at once, so that a further event can't start the opening a second time.
    m_IsCrateStanding = false;
    play(m_CrateShakeOpenJumpSound);
    const std::string& crate = m_Pages->front().crate;
    const RewardLook* best = m_Pages->bestOfCrate();
    const Color own = CratesGui::GetGuiColor(crate);
    // The light in the crate has the colour of its best reward, if that is a rare one.
    const Color light = best && best->rarity > 1 ? best->color : CratesGui::GetGuiContrastColor(crate);
    m_Crate->open(light, CratesGui::GetOpening(crate));
    m_Reveal.kill();
    // The light grows until BURST, then the page shakes and the glow swells. The veil takes the
    // last 0.22 seconds to close and is shut exactly at OPEN, when the page is turned behind it.
    m_Reveal = Sequence(this)
                   .insert(0, fadeTo(*m_Rays, 1, CrateImage::BURST))
                   .insert(0, tweenValue(
                                  this, [own] { return own; }, [this](Color color) { m_Glow->setShadowColor(color); },
                                  light, CrateImage::BURST))
                   .insert(0, scaleTo(m_Glow->object(), 1.7f, CrateImage::BURST).ease(Ease::InQuad))
                   .insert(CrateImage::BURST, quake(*m_Alone->rect(), 40))
                   .insert(CrateImage::BURST, scaleTo(m_Glow->object(), 4, CrateImage::OPEN - CrateImage::BURST))
                   .insert(CrateImage::OPEN - FILLS, fadeTo(*m_Veil, 1, FILLS))
                   .callAt(CrateImage::OPEN, [this] { turnPage(); });
    m_Reveal.unscaled();
  }
  // A rare reward gathers light before it comes, and lands harder; particles rain on the rarest.
  void revealReward(const Page& page) {
    struct Drama {
      float gathers, force;
    };
    constexpr Drama DRAMAS[] = {{0, 12}, {0, 16}, {0.45f, 28}, {0.8f, 42}};
    // The rarity is an index into DRAMAS and m_RaritySounds, so the latter needs four entries.
    const int rarity = std::clamp(page.look.rarity, 0, 3);
    const auto [gathers, force] = DRAMAS[rarity];
    // Rarity 0 comes at 0.1 and lands at 0.45 seconds; rarity 3 gathers for 0.8, comes at 0.75 and
    // lands at 1.1. The least of 0.1 keeps the sound, which starts 0.1 earlier, from falling
    // before the start of the sequence.
    const float comes = std::max(gathers - 0.05f, 0.1f), lands = comes + 0.35f;
    // Once the player has seen several rewards one by one, he can skip them the next time.
    if (page.left > 0) m_PlayerManager->data.completeTutorial(Meta::TutorialId::FirstMultiRewardOpened);
    m_LandsAt = m_RevealedAt + lands;
    m_Thing->setAlpha(0);
    m_Thing->object().setLocalScale({4, 4, 1});
    m_Reveal = Sequence(this)
                   .callAt(comes - 0.1f, [this, rarity] { play(m_RaritySounds[size_t(rarity)]); })
                   .insert(comes, scaleTo(m_Thing->object(), 1, lands - comes).ease(Ease::InQuad))
                   .insert(comes, fadeTo(*m_Thing, 1, 0.2f))
                   .insert(lands - 0.05f, fadeTo(*m_Flash, 1, 0.06f))
                   .callAt(lands, [this] { land(); })
                   .insert(lands, quake(*m_Alone->rect(), force))
                   .insert(lands, scaleTo(m_Thing->object(), {1.12f, 0.9f, 1}, 0.06f))
                   .insert(lands + 0.06f, scaleTo(m_Thing->object(), 1, 0.5f).ease(Ease::OutElastic))
                   .insert(lands + 0.05f, fadeTo(*m_Flash, 0, 0.35f));
    if (gathers > 0) gather(rarity, gathers);
    // The title pops up on landing and each text 0.12 seconds after the one before. At rarity 0
    // with two texts that is 0.45, 0.57 and 0.69; an empty text takes no time.
    float at = lands;
    m_Reveal.insert(at, scaleTo(m_Title->object(), 1, 0.35f).ease(Ease::OutBack, 3));
    for (Label* text : words())
      if (!text->text().empty()) m_Reveal.insert(at += 0.12f, scaleTo(text->object(), 1, 0.35f).ease(Ease::OutBack, 3));
    m_Reveal.insert(lands, countUp(page.look));
    for (size_t i = 0; i < m_Hexes.size(); i++) ring(*m_Hexes[i], lands + 0.16f * float(i));
    // Only money has small pictures around it: the currency itself, or the one a reward was
    // converted to. For other rewards the empty sprite merely clears the old pictures.
    const bool isMoney = page.reward.type == RewardType::Currency;
    if (page.look.converted) m_Around->show(page.look.converted->currency, page.look.converted->amount, lands + 0.2f);
    else m_Around->show(isMoney ? page.look.sprite : "", page.look.amount, lands);
    const Meta::PlayerLegend* hero = page.cardsOf(*m_LegendsManager);
    if (hero && hero->isFound()) showCards(*hero, lands);
  }
  // Needs a rarity of 2 or 3, as m_ChargeSounds begins at 2. revealReward() ensures this, since
  // only these two have a gathering time.
  void gather(int rarity, float seconds) {
    constexpr float FARTHEST = 5, NEAREST = 0.3f;
    play(m_ChargeSounds[size_t(rarity - 2)]);
    m_Rays->setAlpha(0);
    m_Glow->object().setLocalScale(Vector3::one() * 0.3f);
    m_Reveal.insert(0, fadeTo(*m_Rays, 1, seconds).ease(Ease::InQuad))
        .insert(0, scaleTo(m_Glow->object(), 1.5f, seconds).ease(Ease::InQuad));
    // The hexes start one after another but all end together. With three of them and 0.8 seconds
    // they start at 0, 0.2 and 0.4 and take 0.8, 0.6 and 0.4. The + 1 leaves time for the last
    // one.
    const float apart = seconds / float(m_Hexes.size() + 1);
    for (size_t i = 0; i < m_Hexes.size(); i++) {
      Image& hex = *m_Hexes[i];
      const float at = apart * float(i), takes = seconds - at;
      hex.object().setLocalScale({FARTHEST, FARTHEST, 1});
      m_Reveal.insert(at, fadeTo(hex, 0.8f, takes * 0.7f))
          .insert(at, scaleTo(hex.object(), NEAREST, takes).ease(Ease::InQuad));
    }
  }
  // The hex may still have the size gather() shrank it to, so it is set anew at the start, and the
  // growth begins 0.01 seconds later to follow that. It fades from 0.3 to 1.1 seconds, while it
  // still grows.
  void ring(Image& hex, float at) {
    constexpr float SECONDS = 1.1f, LARGEST = 4.5f;
    m_Reveal.callAt(at,
                    [&hex] {
                      hex.object().setLocalScale({0.4f, 0.4f, 1});
                    })
        .insert(at, fadeTo(hex, 0.7f, 0.1f))
        .insert(at + 0.01f, scaleTo(hex.object(), LARGEST, SECONDS).ease(Ease::OutQuad))
        .insert(at + 0.3f, fadeTo(hex, 0, SECONDS - 0.3f));
  }
  // Each step counts on a fresh copy of the look, so rounding doesn't add up. An amount of 50
  // shows 25 halfway; an amount of 3 would begin with 0 and is held at 1. Amounts of 0 or less are
  // left alone.
  Tween countUp(const RewardLook& look) {
    constexpr float SECONDS = 0.8f;
    return Tween::make(
        this, SECONDS, [] {},
        [this, look](float part) {
          RewardLook until = look;
          int& amount = until.converted ? until.converted->amount : until.amount;
          if (amount > 0) amount = std::max(1, int(float(amount) * part));
          m_Amount->setText(until.amountText());
        });
  }
  // The player's record already counts all cards, also those on pages that are still to come: these are subtracted.
  void showCards(const Meta::PlayerLegend& hero, float lands) {
    // The cards to come include those of the page in view. With 120 cards on record, 20 on this
    // page and 30 on a later one, the bar goes from 70 to 90 here and from 90 to 120 there.
    const int before = std::max(hero.heroCards() - m_Pages->cardsToCome(hero), 0);
    m_CardsProgress->show(before, hero.GetCardsToLevelUp(), Meta::keptCards(m_Pages->front().reward), hero.level(),
                          m_Thing->object().position(), lands + 0.3f);
  }
  void land() {
    constexpr float FAR = 16, SLOWLY = 1.7f;
    const RewardLook& look = m_Pages->front().look;
    m_Burst->StartPlay(look.color, paletteColor("white"));
    if (look.rarity > 2) m_Rain->StartPlay(look.color, *paletteColor("white"));
    if (m_Hero->isActive()) return m_Hero->cheer();  // a hero stands, and doesn't float
    // This is a tween of its own, because it loops without end while m_Reveal has to be able to
    // finish.
    m_Floating = anchorYTo(*m_Thing->object().rect(), m_Rest + FAR, SLOWLY)
                     .ease(Ease::InOutSine)
                     .loops(-1, Tween::Loop::BackAndForth)
                     .unscaled();
  }

  void revealAll() {
    play(m_ShowAllRewardsSound);
    m_All->setAlpha(0);
    m_Reveal = Sequence(this)
                   .insert(0, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .insert(0, fadeTo(*m_All, 1, 0.1f));
    constexpr float BOXES = 0.6f;  // seconds until the list has revealed its boxes
    m_Go->setLocalScale({0, 0, 1});
    m_Reveal.callAt(BOXES, [this] { play(m_ContinueButtonSound, false); })
        .insert(BOXES, scaleTo(*m_Go, 1, 0.35f).ease(Ease::OutBack, 2.5f));
  }
  void play(const SoundEntryBase* sound, bool isAlone = true) {
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, isAlone, SoundLayers::GUI_DIALOG_LAYER);
  }

  static constexpr float DIM = 0.6f;  // opacity of the rays while nothing happens
  // Optional, because it needs the LegendsManager and so can't be made before Construct().
  std::optional<RewardPages> m_Pages;
  // m_IsCrateStanding is true only while a landed crate waits for its contents.
  bool m_IsCrateStanding = false, m_CanSkip = false;
  // Both are times of Time::unscaledNow(); m_LandsAt is 0 on pages without a landing.
  double m_RevealedAt = 0, m_LandsAt = 0;
  float m_Rest = 0;  // the height at which m_Thing hangs
  Tween m_Turning, m_Floating;
  Sequence m_Reveal;

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::XpPoolManager> m_XpPoolManager;
  Ref<Object> m_Alone, m_Skip, m_Tap, m_Go;
  Ref<Group> m_Rays, m_Thing, m_Flash, m_Veil, m_All;
  Ref<CrateImage> m_Crate;
  Ref<HeroImage> m_Hero;
  Ref<LookImage> m_Look;
  Ref<RewardGui> m_Reward;
  Ref<Image> m_Glow, m_Ribbon;
  std::vector<Ref<Image>> m_Hexes;
  Ref<ColoredParticles> m_Burst, m_Rain;
  Ref<CurrencyParticlesEffectGui> m_Around;
  Ref<BigHeroCardsProgressGui> m_CardsProgress;
  Ref<RowList> m_Boxes;
  Ref<Label> m_Occasion, m_Title, m_Kind, m_Name, m_Amount, m_Had, m_Remaining;
  std::vector<Ref<SoundEntryBase>> m_RaritySounds, m_ChargeSounds;  // m_ChargeSounds: for epic and legendary rewards
  Ref<SoundEntryBase> m_CrateAppearSound, m_CrateShakeOpenJumpSound, m_ShowAllRewardsSound, m_ContinueButtonSound;
};
COMPONENT(RewardDialog)
OPERATION(RewardDialog, tap)
OPERATION(RewardDialog, next)
OPERATION(RewardDialog, skip)
OPENED_BY(RewardDialog, Events::RewardsGranted)
OPENED_BY(RewardDialog, Events::PurchaseCompletedForGui)
OPENED_BY(RewardDialog, Events::LootboxOpenedEvent)

}  // namespace QV::Gui
