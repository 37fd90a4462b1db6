/*
 * Takes one battle's response, writes it to the widgets and then reveals them in one long
 * sequence. Initialize() copies the response into m_Result, the show methods fill the labels from
 * it, and prepare() hides what is to appear and sets m_AnimationReady. onFrame() waits until the
 * screen isn't busy and then calls StartAnimation(), which builds the sequence: title, boxes, win
 * streak, experience, events, and finish() as its last step. A skip completes the same sequence
 * early, so its steps look at skippingAnimation when they run, not when they are added. The video
 * for lost trophies runs beside all this and redraws just the trophies.
 */
#include "game/gui/battleend/EndMenuScreen.h"

#include "engine/core/Log.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/EventGains.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/player/Wallet.h"
#include "game/gui/widgets/WatchAdIconGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyManager.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Gui {

COMPONENT(EndMenuScreen)
OPERATION(EndMenuScreen, OnSkipAnimations)
OPERATION(EndMenuScreen, OnContinueClick)
OPERATION(EndMenuScreen, OnTrophiesBoxAdProtectClick)
OPERATION(EndMenuScreen, OnTokensBoxVipButtonClick)
OPERATION(EndMenuScreen, tellOfClanPoints)
OPENED_BY(EndMenuScreen, Events::BattleEndAnswered)

void EndMenuScreen::Initialize() {
  const bool hasResult = m_GameResult && m_GameResult->hasResult();
  // A default response has zeros and empty optionals, so the show methods below run without a
  // result too.
  if (!hasResult) logError("Try show end menu screen but don't have computed game result data, use empty one");
  m_Result = hasResult ? m_GameResult->response() : Server::BattleEndServerResult();
  showResult();
  showTrophies();
  showRewards();
  showClan();
  showXp();
  // Has to follow showTrophies(): prepare() asks givesStreakWay(), which depends on the win streak
  // widget that is filled there.
  prepare();
  constexpr double MOST = 2;  // seconds
  start(menu().untilSeen(MOST));
}

void EndMenuScreen::ConnectEvents() {
  hear<Events::AdRewardedStateChanged>([this](auto&) {
    // While protectTrophies() waits, a redraw could switch its button on again, so the event is
    // ignored; that method redraws at its end anyway. Passing m_IsProtected keeps a protection won
    // by video, which the overload without an argument would forget, as it reads the unchanged
    // m_Result.
    if (!m_IsProtecting) showTrophies(m_IsProtected);
  });
}

// ---- What the screen shows

static void say(Label& note, const std::string& text) {  // an empty text hides the note
  note.object().setActive(!text.empty());
  note.setText(text);
}

// The text that is shown instead of the player's place, such as victory or defeat; nullptr in modes that show the
// place.
static const char* resultOf(const GameModeSetting* mode, int place) {
  // Both a missing mode and a mode without a result for sides end in nullopt, and so in nullptr.
  const auto result = mode ? mode->GetResultOfSides(place) : std::nullopt;
  if (!result) return nullptr;
  return result == GameMatchResult::Win ? "ID_Victory" : result == GameMatchResult::Draw ? "ID_Draw" : "ID_Defeat";
}

void EndMenuScreen::showResult() {
  const Meta::PlayerLegend& hero = *m_LegendsManager->selected;
  HeroLook look = HeroLook::of(hero);
  look.weapon = "";
  m_Hero->show(look);
  m_HeroName->setText(translated("ID_XMastery", hero.name()));
  m_MasteryBar->Initialize(m_Result.masteryPath.value_or(Server::BattleEndPassData()));

  // The place in the server's "Position" entry goes before the one that the game worked out
  // itself. With neither of them the place is 0.
  const auto position = std::ranges::find(m_Result.xpRewards, "Position", &Server::BattleEndXpData::id);
  const int place = position != m_Result.xpRewards.end() ? position->value
                    : m_GameResult                       ? m_GameResult->result().playerPosition
                                                         : 0;
  const auto mode = m_GameResult ? m_GameResult->startedGame() : nullptr;
  const char* result = resultOf(mode.get(), place);
  // Without a result the title names the place. In a win-or-lose mode, place 1 reads as the team's
  // victory, place 2 takes the text from resultOf(), and any other place reads as the team's
  // defeat. The mode may be null, but resultOf() then gives nullptr, so the first branch is taken
  // before IsWinLoose() is called.
  m_BigTitle->setText(!result                             ? translated("ID_YouPlacedHsX", place)
                      : place == 2 || !mode->IsWinLoose() ? translated(result)
                      : place == 1                        ? translated("ID_YourTeamWon")
                                                          : translated("ID_YourTeamLost"));
  m_BigTitle->setColor(*paletteColor(place == 1 ? "action" : "white"));
  // Place 1 cheers whatever the code says. Any other place droops just for a negative winLoseCode,
  // so place 4 with code 0 leaves the hero as he is.
  if (place == 1) m_Hero->cheer();
  else if (m_Result.winLoseCode < 0) m_Hero->droop();
}

// If the server spared the player a loss of trophies, computedTrophies still holds that loss, but addedTrophies is 0.
void EndMenuScreen::showTrophies() {
  const Server::BattleEndTrophyData trophies = m_Result.trophyAndRank.value_or(Server::BattleEndTrophyData());
  // Comes before showTrophies(bool), which asks this widget whether it is shown.
  m_WinStreak->Initialize(m_Result.newWinStreak, m_Result.oldWinStreak);
  // With computedTrophies -8 and addedTrophies 0 the loss was spared; with -8 and -8 it wasn't.
  // Missing data gives 0 and 0, which doesn't count as protected.
  showTrophies(trophies.computedTrophies < 0 && trophies.addedTrophies == 0);
  say(*m_WinStreakTrophies,
      trophies.winStreakTrophies > 0 ? translated("ID_SymbolPlusX", trophies.winStreakTrophies) : "");
}

void EndMenuScreen::showTrophies(bool isProtected) {
  // Remembered for the redraw when the state of the rewarded ads changes.
  m_IsProtected = isProtected;
  const int computed = m_Result.trophyAndRank ? m_Result.trophyAndRank->computedTrophies : 0;
  // The button needs a loss that still stands, the trophy manager's consent and a video that is
  // ready. protectTrophies() relies on this: it uses both managers without checking them.
  m_Protect->setActive(computed < 0 && !isProtected && m_TrophyManager && m_TrophyManager->canShowAdLossProtection() &&
                       m_AdsManager && m_AdsManager->haveRewardedAd());
  m_Protect->get<Label>()->setText(WatchAdIconGui::sign(m_AdsManager.get()) + translated("ID_KeepTrophies"));
  const std::string lost = Graphic::ColorPreset::ColorText(NumberFormatting::Format(computed), *paletteColor("enemy"));
  // A protected loss of 8 shows -8 in the enemy colour, then the arrow and 0. Without protection a
  // gain gets its plus text, and a loss or 0 is just the formatted number.
  m_Trophies->setText(isProtected    ? lost + " → 0"
                      : computed > 0 ? translated("ID_SymbolPlusX", computed)
                                     : NumberFormatting::Format(computed));
  // A protected loss makes the label white, because the lost number already carries its own colour
  // inside the text.
  m_Trophies->setColor(*paletteColor(isProtected || computed == 0 ? "white" : computed < 0 ? "enemy" : "good"));
  const int left = m_TrophyManager ? m_TrophyManager->vipProtectionLeft() : 0;
  const std::string protection =
      m_Result.haveVIP ? translated("ID_ProtectionsLeftX", left) : translated("ID_TrophiesProtection");
  // The note would share its place with the button or the win streak. After a loss a shown streak
  // doesn't count, since it makes way later (see givesStreakWay()). The button's state is read
  // here, so it must have been set above.
  const bool isPlaceTaken = m_Protect->isSwitchedOn() || (computed >= 0 && m_WinStreak->shown());
  // Once the trophies are protected, the note appears without the crown even for players who have
  // no subscription.
  say(*m_TrophiesNote, isProtected ? protection : isPlaceTaken ? "" : ofVip(protection));
}

bool EndMenuScreen::isVipOffered() const {
  return !m_Result.haveVIP && m_XpPoolManager && m_XpPoolManager->isUnlocked();
}
// Returns the text for a gain from the VIP subscription. Players without a subscription see what they would have got,
// behind a crown icon.
std::string EndMenuScreen::ofVip(const std::string& gain) const {
  // The empty text for players who can't be offered the subscription makes say() hide the whole
  // note.
  return m_Result.haveVIP ? gain : isVipOffered() ? "<icon=crown> " + gain : "";
}

void EndMenuScreen::showRewards() {
  const auto bucks = m_Result.battleBucks.value_or(Server::BattleEndBucksData());
  m_Bucks->setText(NumberFormatting::Format(bucks.baseBucks));
  // A gain of 5 is shown plainly to subscribers and behind the crown, in the dim colour, to
  // players who are offered the subscription. The others don't see it.
  say(*m_VipBucks, bucks.vipBucks > 0 ? ofVip(translated("ID_SymbolPlusX", bucks.vipBucks)) : "");
  m_VipBucks->setColor(*paletteColor(m_Result.haveVIP ? "action" : "dim"));
  // Several entries may bring gold, so they are added up: 50 and 20 show as 70. Rewards of other
  // kinds don't count here.
  int gold = 0;
  for (const Server::RewardDataRaw& reward : m_Result.rewards)
    if (reward.type == Server::RewardType::Currency && reward.param == "Gold") gold += reward.amount;
  say(*m_Gold, gold > 0 ? Meta::Wallet::textOf({Server::Currency::Gold, gold}) : "");
  m_BucksRank->object().setActive(bool(m_Result.trophyAndRank));
  // The rank from before the battle, even if the battle raised it.
  if (m_Result.trophyAndRank) m_BucksRank->Initialize(m_Result.trophyAndRank->rankLast);
  const bool isLimited = m_GameResult && m_GameResult->crateTokensLimited();
  m_Tokens->setText(NumberFormatting::Format(m_GameResult ? m_GameResult->crateTokens() : 0));
  m_Tokens->setColor(*paletteColor(isLimited ? "enemy" : "white"));
  m_CrateSlotsFull->setActive(isLimited);
  m_BecomeVip->setActive(isVipOffered());
}

void EndMenuScreen::showClan() {
  // Clan data in the response decides whether the battle counted for a clan. Without it the box
  // still appears once clans are unlocked, with 0 points in the enemy colour and the m_NoClan part
  // instead of the explanation.
  const bool wasInClan = bool(m_Result.clanData);
  m_ClanBox->setActive(wasInClan || (m_ClanManager && m_ClanManager->isUnlocked()));
  m_ClanPoints->setText(NumberFormatting::Format(wasInClan ? m_Result.clanPoints : 0));
  m_ClanPoints->setColor(*paletteColor(!wasInClan ? "enemy" : m_Result.clanPoints > 0 ? "good" : "white"));
  m_ClanExplained->setActive(wasInClan);
  m_NoClan->setActive(!wasInClan);
}

void EndMenuScreen::tellOfClanPoints() {
  // Uses the rank after the battle, or 0 if the response has no trophy data.
  const int rank = m_Result.trophyAndRank ? m_Result.trophyAndRank->rankNew : 0,
            most = m_ClanManager ? m_ClanManager->GetMaxCpFromBattleInfoBox(rank) : 0;
  m_Elements->ShowTooltip(
      *m_ClanBox,
      translated("ID_InfoBoxClanWarsCpEndScreen", RanksGui::GetRankNameAndTier(rank, *m_Localization), most),
      {.isAnswer = true});
}
void EndMenuScreen::OnTokensBoxVipButtonClick() { m_EventAggregator->Publish(Events::OpenVipOffer{}); }

void EndMenuScreen::showXp() {
  const auto mode = m_GameResult ? m_GameResult->startedGame() : nullptr;
  size_t next = 0;
  for (XpRewardElementGui* row : m_XpRows->all<XpRewardElementGui>()) {
    // The number of rows is fixed by the layout. With 3 rewards and 5 rows the last two are
    // switched off; rewards beyond the last row aren't shown.
    const bool isUsed = next < m_Result.xpRewards.size();
    row->object().setActive(isUsed);
    if (!isUsed) continue;
    const Server::BattleEndXpData& reward = m_Result.xpRewards[next++];
    const char* result = reward.value > 0 ? resultOf(mode.get(), reward.value) : nullptr;
    row->Initialize(reward, result ? translated(result) : "");
  }
  // Also resets m_CountedXp, from which appendXp() starts to count. Otherwise a screen that opens
  // again would count on from the last battle's total.
  showTotalXp(0);
  // Besides choosing the texts, this guards the uses of m_XpPoolManager below, which may be null.
  const bool hasBattery = m_XpPoolManager && m_XpPoolManager->isUnlocked();
  say(*m_XpDoubler, !hasBattery              ? ""
                    : m_Result.doubledXp > 0 ? translated("ID_DoublersLeftX", m_XpPoolManager->xpDoublerAvailable())
                                             : translated("ID_DoublerInactive"));
  m_XpDoubler->setColor(*paletteColor(m_Result.doubledXp > 0 ? "white" : "dim"));
  const int ofWeek = m_Result.hotwBattleData ? m_Result.hotwBattleData->bonusXp : 0;
  say(*m_WeekXp, ofWeek > 0 ? translated("ID_HotWBonusXp", ofWeek) : "");
  m_TotalXp->setColor(*paletteColor(m_Result.doubledXp > 0 || ofWeek > 0 ? "action" : "white"));
  // appendXp() reads this switch to decide whether the battery takes part in the reveal.
  m_Battery->object().setActive(hasBattery);
  // xpPoolBefore() assumes that the battle's experience came out of the battery. The battle that unlocks the battery
  // takes nothing out, so the result may exceed maxXp().
  if (hasBattery)
    m_Battery->Initialize(m_GameResult ? std::min(m_GameResult->xpPoolBefore(), m_XpPoolManager->maxXp()) : 0);
}

// ---- How the results are revealed

// Whether the win streak gives way to the note on lost trophies after a moment. The best players of a losing side lose
// trophies, but keep their streak; whoever had no trophies to lose keeps looking at his broken streak.
bool EndMenuScreen::givesStreakWay() const {
  return m_WinStreak->shown() && m_Result.trophyAndRank && m_Result.trophyAndRank->computedTrophies < 0;
}

void EndMenuScreen::prepare() {
  // A sequence left from an earlier opening would go on moving the very things that are reset
  // here.
  m_MainSequence.kill();
  m_BigTitle->setAlpha(0);
  // The title starts 200 above its resting place, and StartAnimation() lets it slide down to
  // m_TitleY.
  m_BigTitle->object().rect()->setAnchoredPosition({0, m_TitleY + 200});
  // Takes in the boxes that are switched off as well, while StartAnimation() goes through the
  // active ones alone.
  for (BoxGui* box : object().all<BoxGui>()) box->PrepareAnimations();
  m_XpPart->setAlpha(0);
  m_Loss->setAlpha(givesStreakWay() ? 0 : 1);  // the win streak is shown first, at the same place
  m_Skip->setActive(true);
  animationsFinished = skippingAnimation = false;
  // Set last, as it allows onFrame() or a skip to start the reveal.
  m_AnimationReady = true;
}

void EndMenuScreen::onFrame() {
  if (m_AnimationReady && !isBusy()) StartAnimation();
}

void EndMenuScreen::StartAnimation() {
  constexpr float BETWEEN_BOXES = 1 / 3.f, BREAK = 0.1f, TO_SEE = 0.5f;
  // Cleared at once, or the next frame would start a second sequence.
  m_AnimationReady = false;
  m_MainSequence = Sequence(this);
  m_MainSequence.append(fadeTo(*m_BigTitle, 1, BREAK));
  m_MainSequence.join(anchorYTo(*m_BigTitle->object().rect(), m_TitleY, BREAK));
  // Boxes start a third of a second apart, whether or not the one before has finished. If the
  // title ends at 0.1 s, three boxes start at about 0.1, 0.43 and 0.77 s, and afterBoxes is 1.1 s
  // if all of them lie in m_Boxes.
  float at = m_MainSequence.end(), afterBoxes = at;
  for (BoxGui* box : object().all<BoxGui>(Search::ActiveOnly)) {
    m_MainSequence.insert(at, box->showTween(skippingAnimation));
    at += BETWEEN_BOXES;
    // Boxes outside m_Boxes still take their turn, but the win streak doesn't wait for those that
    // come after the last one inside.
    if (box->object().parent() == m_Boxes.get()) afterBoxes = at;
  }
  m_MainSequence.insert(afterBoxes, m_WinStreak->changeTween()).wait(BREAK);
  // The same condition under which prepare() made m_Loss transparent. If the two differed, the
  // loss could stay invisible.
  if (givesStreakWay())
    m_MainSequence.wait(TO_SEE).append(scaleTo(m_WinStreak->object(), 0.001f, 0.2f)).append(fadeTo(*m_Loss, 1, BREAK));
  appendXp(m_MainSequence);
  m_MainSequence.call([this] { m_EventAggregator->Publish(Events::EventGainsSeen{m_Result}); });
  // The check also makes sure that trophyAndRank has a value when the step reads it.
  if (isRankReached())
    m_MainSequence.call([this] {
      m_EventAggregator->Publish(
          Events::RankReached{m_Result.trophyAndRank->rankLast, m_Result.trophyAndRank->rankNew});
    });
  // Stays the last step, so animationsFinished means that the events above have been published.
  m_MainSequence.call([this] { finish(); });
  m_MainSequence.unscaled();
}

void EndMenuScreen::appendXp(Sequence& reveal) {
  constexpr float SECONDS = 0.45f, BREAK = 0.1f;
  const bool hasBattery = m_Battery->object().isSwitchedOn();
  // The result is checked again, since Initialize() also lets the screen open without one. The
  // total is then 0 and nothing is counted.
  const int total = m_GameResult && m_GameResult->hasResult() ? m_GameResult->gainedXpTotal() : 0;
  reveal.append(fadeTo(*m_XpPart, 1, BREAK));
  if (total > 0) {
    reveal.call([this] { play(m_XpCounterSound); });
    // Counts from m_CountedXp to the total; each step goes through showTotalXp(), which stores the
    // number it shows.
    reveal.append(tweenValue(
        this, [this] { return m_CountedXp; }, [this](int xp) { showTotalXp(xp); }, total, SECONDS));
    // m_GameResult can't be null here, because a total above 0 came from it.
    if (hasBattery) reveal.append(m_Battery->changeTween(m_GameResult->xpPoolAfter()));
  }
  if (hasBattery) reveal.call([this] { m_Battery->ShowTooltipIfNeeded(); });
  if (total <= 0) return;
  reveal.call([this, total] {
    if (!skippingAnimation) m_EventAggregator->Publish(Events::SeasonPassXpSeen{total, m_TotalXp->object().position()});
  });
  if (!m_MasteryBar->object().isSwitchedOn()) return;
  // The icon flies during the wait of SECONDS that follows, so the mastery bar begins to fill when
  // the wait is over. A skip sends no icon.
  reveal.wait(BREAK).call([this, total] {
    if (skippingAnimation) return;
    play(m_XpCounterSound);
    m_Elements->ShowFlyingIcon(*this, m_TotalXp->object().position(), m_MasteryBar->object(), total, FlyingIcon::Xp);
  });
  reveal.wait(SECONDS).append(m_MasteryBar->fillTween());
}

void EndMenuScreen::finish() {
  m_Skip->setActive(false);
  m_MasteryBar->showAfter();
  animationsFinished = true;
}

void EndMenuScreen::play(const OptionalRef<SoundEntryBase>& sound) const {
  // A skip runs the remaining steps at once, so their sounds are left out.
  if (m_SoundsManager && !skippingAnimation)
    m_SoundsManager->PlayMenuSound(sound, true, SoundLayers::GUI_MENUENDSCREEN_LAYER);
}

// ---- What the player does

// A video gives back the trophies that the battle cost. Players who didn't watch all of it can try again.
Task<> EndMenuScreen::protectTrophies() {
  // The button goes off before the video starts, so a second press can't begin another one.
  m_Protect->setActive(false);
  m_IsProtecting = true;
  bool isRestored = co_await m_AdsManager->ShowRewardedAd("trophyProtection");
  // The trophies are asked for just when the video has counted as watched. If either step fails,
  // showTrophies(false) below brings the button back, provided its conditions still hold.
  if (isRestored) isRestored = co_await m_TrophyManager->restoreTrophies();
  m_IsProtecting = false;
  showTrophies(isRestored);
}

void EndMenuScreen::OnSkipAnimations() {
  if (animationsFinished || isBusy()) return;
  // Without this, a tap before the first frame of the reveal would find no steps to complete, and
  // finish() wouldn't be reached.
  if (m_AnimationReady) StartAnimation();
  // Has to be set before complete(), because the steps that run inside it read the flag to leave
  // out sounds and flying icons.
  skippingAnimation = true;
  m_MainSequence.complete();
}

bool EndMenuScreen::isRankReached() const {
  // A lower rank after the battle isn't announced; going from 7 to 8 counts, from 8 to 7 doesn't.
  return m_Result.trophyAndRank && m_Result.trophyAndRank->rankLast < m_Result.trophyAndRank->rankNew;
}

// If a new rank or a lesson is still to be shown, the first press only skips the animations, so that the player misses
// neither.
void EndMenuScreen::OnContinueClick() {
  if (isBusy()) return;
  const bool isTaught = m_MenuTutorials && m_MenuTutorials->tutorialInProgress();
  // In all other cases a press leaves at once, even in the middle of the reveal.
  if (!animationsFinished && (isTaught || isRankReached())) return OnSkipAnimations();
  m_EventAggregator->Publish(Events::BattleEndSeen{});
}

void EndMenuScreen::onDisabled() {
  GUIScreen::onDisabled();
  // The steps hold this screen and publish events, so they mustn't run on after it has closed.
  // Clearing m_AnimationReady keeps a reveal that hasn't started from starting before the next
  // prepare().
  m_MainSequence.kill();
  m_AnimationReady = false;
}

}  // namespace QV::Gui
