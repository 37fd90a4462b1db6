// Windows of heroes with the real game server: what is bought and merged in them, also by hasty fingers.
#include <doctest/doctest.h>

#include "engine/figures/Figure.h"
#include "engine/world/MeshImage.h"
#include "game/flow/events/FlowEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/GearTexts.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/frenzy/FrenzyManager.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OffersManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using Server::RewardType;

namespace {
// The base of the hero tests: a player who has chosen Sarah. Server errors are cancelled here,
// which matters to the test that makes the server refuse a merge. The helpers publish the same
// events as the game does and then wait, since windows take time to open.
struct HeroWindows : HomeRun {
  HeroWindows() {
    container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        &*player, [](const ServerError& error) { error.Cancel(); });
    CHECK(await(service<Meta::LegendsManager>().pickStartHero(sarah())));
  }
  // Looks the hero up anew on each call, so a test needn't hold a reference across refresh().
  Meta::PlayerLegend& sarah() { return *service<Meta::LegendsManager>().GetPlayerLegend("Sarah"); }
  void openShop() {  // the shop is closed until the first offer
    CHECK(send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())
              ->isSuccess());
    refresh();
    REQUIRE(service<Meta::ShopManager>().shopUnlocked());
  }
  // Pieces must have been granted and refreshed before this, or there is nothing to choose from in
  // the list.
  void openMerging() {
    publish(Events::OpenWeapons{&sarah(), 1});
    run.wait(1);
    REQUIRE(run.tap("WeaponsDialog/ToMerging"));
    run.wait(0.5);
  }
};
// Adds one piece of gear and the means to upgrade it. Tests call getPiece() first: until then,
// piece and slot hold nothing of use.
struct RichInGear : HeroWindows {
  // The player gets a piece, and all that its upgrades cost.
  void getPiece(int quality) {
    // The id and the quality travel as JSON text: for quality 3 it ends with "quality":3}.
    grant(RewardType::WeaponAttachment, 1, R"({"id":"Bucket","quality":)" + std::to_string(quality) + "}");
    refresh();
    // The inventory was empty, so the first item is the granted one; at() throws if it hasn't
    // arrived. Blueprints belong to a slot, and the slot is known only from this piece, hence the
    // second round of grants and the second refresh.
    piece = gear.GetAllItemsInInventory().at(0);
    slot = gear.GetAttachmentSlot(piece.id);
    grant(RewardType::Currency, 50000, "Bucks");
    grant(RewardType::Blueprint, 500, std::string(nameOf(slot)));
    refresh();
  }
  Meta::WeaponAttachmentsManager& gear = service<Meta::WeaponAttachmentsManager>();
  AttachmentRaw piece;
  WeaponAttachmentSlot slot{};
};
}  // namespace

TEST_CASE_FIXTURE(HeroWindows, "the way to the gear appears at home with the first piece") {
  menu->open("MainScreen");
  run.wait(1);
  CHECK(!isSeen("MainScreen/Gear"));
  // The reward goes straight into the local data, without the server. The button must appear at
  // once, as no time passes before the next check.
  player->data.AddReward({RewardType::WeaponAttachment, 1, 0, 0, R"({"id":"Bucket","quality":0})"}, false);
  CHECK(isSeen("MainScreen/Gear"));
}

TEST_CASE_FIXTURE(HeroWindows, "gear promises what each gadget gets") {
  const auto text = [this](const char* id, int value) {
    return Meta::gearSkillText(container().get<LocalizationModule>(), {.id = id, .quality = 6, .value = value});
  };
  // Half of 15 is 7.5, and the text drops the fraction.
  CHECK(text("wa-qualitytraps-1", 15).ends_with("7%"));  // two kinds of traps share the value
  CHECK(text("wa-qualityturret-1", 15).ends_with("15%"));
}

TEST_CASE_FIXTURE(HeroWindows, "a weapon that is only offered stands among his weapons, and leads to its offer") {
  // Opens the window anew and counts its active pictures, one for each weapon, so that the numbers
  // before and after the offer can be compared.
  const auto count = [&] {
    publish(Events::OpenWeapons{service<Meta::LegendsManager>().GetPlayerLegend("Sarah"), 0});
    run.wait(1);
    return seen("WeaponsDialog/View").all<engine::MeshImage>(engine::Search::ActiveOnly).size();
  };
  const size_t usual = count();
  CHECK(send<Server::DebugStartSpecialOfferAction>("HeroWeapon", "Sarah-Longshot", std::vector<Server::RewardDataRaw>())
            ->isSuccess());
  refresh();
  // The offer's key is its type and its item joined together: "HeroWeapon" and "Sarah-Longshot".
  service<Meta::OffersManager>().SetSpecialOfferShown("HeroWeaponSarah-Longshot");
  CHECK(count() == usual + 1);
  // The offered weapon stands behind the owned ones, so its button is the last.
  seen("WeaponsDialog/View").all<engine::Button>(engine::Search::ActiveOnly).back()->click();
  run.wait(0.5);
  CHECK(run.tap("WeaponsDialog/Buy"));
  CHECK(run.until("OfferDialog"));
  CHECK(isSeen("OfferDialog/BattleUpgrades/Upgrade"));
  CHECK(service<Meta::OffersManager>().GetOffer("HeroWeaponSarah-Longshot"));
  grant(RewardType::HeroWeapon, 1, "Sarah-Longshot");
  refresh();
  // The offer was still there before the grant; the refresh that brings the weapon has to take it
  // away.
  CHECK_FALSE(service<Meta::OffersManager>().GetOffer("HeroWeaponSarah-Longshot"));  // nobody buys what he has
}

TEST_CASE_FIXTURE(HeroWindows, "pieces that the server didn't merge can be chosen again") {
  grant(RewardType::WeaponAttachment, 3, "Boots#0");
  refresh();
  openMerging();
  // Clicks the first piece in the list. The result's icon shows whether the choice has been
  // accepted.
  const auto choose = [&] { seen("WeaponsDialog/Pieces/Piece").get<engine::Button>()->click(); };
  choose();
  CHECK(isSeen("WeaponsDialog/Result/Icon"));
  // From here on the server answers each request with this result code. Choosing needs no reply,
  // so the last step works all the same.
  own->setFaults([](const std::string&) { return Fault{Fault::ResultCode, 4001}; });
  seen("WeaponsDialog/MergeAll").get<engine::Button>()->click();
  untilReplied();
  // The refused merge has to give up the choice. If the pieces stayed marked as used, the click
  // below couldn't choose them again.
  CHECK(!isSeen("WeaponsDialog/Result/Icon"));
  choose();
  CHECK(isSeen("WeaponsDialog/Result/Icon"));
}

TEST_CASE_FIXTURE(HeroWindows, "pieces that are merged one by one call for it too, and one step leads back from them") {
  grant(RewardType::WeaponAttachment, 3, "Boots#3");
  refresh();
  publish(Events::OpenWeapons{&sarah(), 1});
  run.wait(1);
  CHECK(isSeen("WeaponsDialog/ToMerging/CanMerge"));
  REQUIRE(run.tap("WeaponsDialog/ToMerging"));
  run.wait(0.5);
  seen("WeaponsDialog/Pieces/Piece").get<engine::Button>()->click();
  CHECK(isSeen("WeaponsDialog/Result/Icon"));
  // Back leaves the merging view but not the window: the button that led here is visible again.
  run.key(engine::Key::Back);
  run.wait(0.5);
  CHECK(isSeen("WeaponsDialog/ToMerging"));
}

TEST_CASE_FIXTURE(HeroWindows, "pieces keep their places while one merges them, and the result gives them back") {
  grant(RewardType::WeaponAttachment, 4, R"({"id":"Sneakers","quality":0})");
  grant(RewardType::WeaponAttachment, 1, R"({"id":"Springs","quality":1})");
  refresh();
  openMerging();
  const auto& list = *seen("WeaponsDialog/Pieces").get<engine::RowList>();
  // The icons of all rows in their order, as one text. Comparing it before and after a click shows
  // at once whether a row has moved.
  const auto pieces = [&] {
    std::string all;
    for (int i = 0; i < list.count(); i++) all += list.rowAt(i)->find("Icon")->get<engine::Image>()->sprite() + " ";
    return all;
  };
  const std::string before = pieces();
  // Four equal pieces and one of another kind. The steps below count on rows 0 to 3 being the
  // equal ones.
  REQUIRE(list.count() == 5);
  for (int i = 0; i < 3; i++) {
    list.rowAt(i)->get<engine::Button>()->click();
    CHECK(pieces() == before);
  }
  CHECK(seen("WeaponsDialog/Merge").get<engine::Button>()->isInteractable());
  CHECK(list.rowAt(3)->find("Locked")->isActive());  // three pieces are chosen: no other one fits
  CHECK_FALSE(list.rowAt(3)->get<engine::Button>()->isInteractable());
  // A tap on the result takes back all three pieces, so the next part starts without a tick.
  CHECK(run.tap("WeaponsDialog/Result"));
  CHECK_FALSE(isSeen("WeaponsDialog/Result/Icon"));

  const auto ticks = [&] {  // of equal pieces the touched one gets the tick, and loses it by the next touch
    std::string all;
    for (int i = 0; i < 4; i++) all += list.rowAt(i)->find("Used")->isActive() ? "x" : "-";
    return all;
  };
  // Each step builds on the one before, from "----": row 1 is ticked, then 3, then 0, and the
  // second touch of row 3 clears it. Starting at row 1 shows that the touched piece is taken, not
  // simply the first of its kind. The first entry is written as std::pair so that the type of the
  // list can be deduced from it.
  for (const auto& [row, expected] : {std::pair(1, "-x--"), {3, "-x-x"}, {0, "xx-x"}, {3, "xx--"}}) {
    list.rowAt(row)->get<engine::Button>()->click();
    CHECK(ticks() == expected);
  }
}

TEST_CASE_FIXTURE(RichInGear, "a double tap raises gear by one level, as the next one has another price") {
  // A piece of quality 3 leaves room for the two upgrades made below.
  getPiece(3);
  REQUIRE(gear.EquipAttachment("Sarah", piece, false));
  publish(Gui::OpenGear{&sarah(), piece});
  run.wait(1);
  const int before = gear.GetSlot(slot).level;
  // Waits for the server's reply after each click. The second press therefore comes when the first
  // upgrade is done, and has to be ignored for its haste, not because a request is still on its
  // way.
  const auto press = [&] {
    seen("GearEquipDialog/Upgrade").get<engine::Button>()->click();
    untilReplied();
  };
  press();
  REQUIRE(gear.GetSlot(slot).level == before + 1);
  press();
  CHECK(gear.GetSlot(slot).level == before + 1);
  // After half a second the button counts again, which shows that the press before was held back
  // just for a moment.
  run.wait(0.5);
  press();
  CHECK(gear.GetSlot(slot).level == before + 2);
}

TEST_CASE_FIXTURE(RichInGear, "gear calls for an upgrade only while the hero's own piece gets better by it") {
  getPiece(0);
  constexpr int EXPERT = 20;  // a level at which the hero limits the piece no more than its quality does
  CHECK_FALSE(gear.CanUpgradeSlot(slot, "Sarah", EXPERT));  // she doesn't wear it yet
  REQUIRE(gear.EquipAttachment("Sarah", piece, false));
  // The badge must be shown before each upgrade, up to the last level that the quality of the
  // piece allows.
  while (gear.GetSlot(slot).level < gear.GetLevelLimit(piece.quality)) {
    REQUIRE(gear.ShowGearRedBadgeForHero("Sarah", EXPERT));
    REQUIRE(await(gear.UpgradeSlot(slot)));
  }
  CHECK_FALSE(gear.ShowGearRedBadgeForHero("Sarah", EXPERT));
  // The level belongs to the slot, not to the piece. It may rise above the limit of the worn
  // piece, though nothing calls for it any more.
  CHECK(await(gear.UpgradeSlot(slot)));  // better pieces will use it
}

TEST_CASE_FIXTURE(HeroWindows, "the price of an upgrade rises under the player's eyes when its frenzy ends") {
  grant(RewardType::ModeSlot, 1, "GroupEvents");
  refresh();
  auto& frenzies = service<Meta::FrenzyManager>();
  // The frenzy would run for another 100 seconds by the server's clock, so it ends below because
  // of Load() and not because time has passed.
  const auto end = int64_t(player->serverTime.currentTimeStamp()) + 100;
  frenzies.Load({.allFrenzies = {{"half", Meta::FrenzyUpgrade{.type = 0, .endTime = end, .discount = 50}}}});
  // The free node is taken first, because a discount can't be seen on it.
  REQUIRE(sarah().UnlockHeroPathNode({1, 0, 0}));  // the first one is a gift
  const Meta::NodePlace next = *sarah().nextHeroPathNode();
  // The price stands in two places, on the button of the dialog and on the hero's page beneath it,
  // and both have to agree.
  const auto isShown = [&](const Server::Cost& price) {
    const std::string text = Meta::Wallet::textOf(price);
    return seen("UpgradeNodeDialog/Unlock").get<engine::Label>()->text() == "Unlock " + text &&
           seen("HeroDetailsScreen/NextStep").get<engine::Label>()->text().ends_with(text);
  };
  publish(Events::OpenHeroDetails{&sarah()});
  run.wait(1);
  publish(Events::OpenNode{&sarah(), next});
  run.wait(1);
  CHECK(isShown(sarah().priceOf(next).cost));
  // The list is emptied before the event is published, so that whoever listens already reads the
  // state without a discount. The check follows without any wait: both labels must be renewed by
  // the event itself.
  frenzies.Load({});
  publish(Events::FrenzyChangedEvent{.anyEnded = true});
  // The field before holds the price without the discount, which is what has to be paid from now
  // on.
  CHECK(isShown(sarah().priceOf(next).before));
}

TEST_CASE_FIXTURE(HeroWindows, "whoever lacks a hero's cards is led to the day's deals, once his path is ready") {
  openShop();
  grant(RewardType::Currency, 50000, "Bucks");
  refresh();
  const auto isLed = [&] {
    publish(Events::OpenLevelUp{&sarah(), 2});
    run.wait(1);
    return isSeen("HeroLevelUpDialog/Shop");
  };
  // Steps on his path are still missing, so cards alone wouldn't help him and the dialog offers no
  // way to the shop.
  CHECK_FALSE(isLed());
  run.key(engine::Key::Back);
  run.wait(1);
  while (const auto node = sarah().nextHeroPathNode()) REQUIRE(sarah().UnlockHeroPathNode(*node));
  // With the path finished, cards are the one thing he lacks, and the button appears.
  REQUIRE(isLed());
  CHECK(run.tap("HeroLevelUpDialog/Shop"));
  CHECK(run.until("ShopScreen"));
}

TEST_CASE_FIXTURE(HeroWindows, "a hero whom the player lacks shows his weapon, and the cards that came already") {
  auto& zoe = *service<Meta::LegendsManager>().GetPlayerLegend("Zoe");
  REQUIRE_FALSE(zoe.isFound());
  // Whether every active figure in the picture holds something in its right hand.
  const auto areArmed = [&](std::string_view model) {
    for (const auto* figure :
         seen(model).get<Gui::HeroImage>()->world()->all<engine::Figure>(engine::Search::ActiveOnly))
      if (!figure->held("HandR")) return false;
    return true;
  };
  publish(Events::OpenHeroes{&zoe});
  run.wait(1);
  CHECK(areArmed("LegendsScreen/Model"));
  // Opens the page anew, checks the weapon there as well, and returns the line about the cards.
  const auto cards = [&] {
    publish(Events::OpenHeroDetails{&zoe});
    run.wait(1);
    CHECK(areArmed("HeroDetailsScreen/Model"));
    return seen("HeroDetailsScreen/Counted").get<engine::Label>()->text();
  };
  CHECK(cards() == "Locked");
  // Ten cards don't unlock her, so the text keeps "Locked" and adds the number.
  grant(RewardType::HeroCard, 10, "Zoe");
  refresh();
  CHECK(cards() == "Locked · Hero cards: 10");
  publish(Events::OpenWeapons{&zoe, 0});
  run.wait(1);
  // The second weapon is chosen. It can be looked at, but its button gives the reason instead of a
  // price and can't be pressed.
  seen("WeaponsDialog/View").all<engine::Button>(engine::Search::ActiveOnly).at(1)->click();
  CHECK(seen("WeaponsDialog/Buy").get<engine::Label>()->text().starts_with("Locked"));
  CHECK_FALSE(seen("WeaponsDialog/Buy").get<engine::Button>()->isInteractable());
}

TEST_CASE_FIXTURE(HeroWindows, "the way to a hero on the trophy road grows shorter with each trophy") {
  auto& heroes = service<Meta::LegendsManager>();
  // Any hero will do who isn't found yet and is unlocked on the trophy road, so the test doesn't
  // depend on a name.
  const auto hero = std::ranges::find_if(heroes.availableLegends, [](const Meta::PlayerLegend* each) {
    return !each->isFound() && each->unlockPlace().place == Meta::UnlockVatiant::TrophyRoad;
  });
  REQUIRE(hero != heroes.availableLegends.end());
  const int needed = service<Meta::TrophyRoadManager>().TrophiesForLevel((*hero)->unlockPlace().level);
  // The loop treats these as totals, while each is sent on its own. From 0 to 15 that comes to the
  // same whether the server adds or sets them; a third number would need more care.
  for (const int trophies : {0, 15}) {
    CHECK(send<Server::DebugAddTrophiesAction>(trophies, "Sarah")->isSuccess());
    refresh();
    publish(Events::OpenHeroes{*hero});
    run.wait(1);
    CHECK(seen("LegendsScreen/Select/Lower").get<engine::Label>()->text() ==
          "Trophies to go: " + std::to_string(needed - trophies));
  }
}

TEST_CASE_FIXTURE(HeroWindows, "a hero's name is written once, however soon one leafs on") {
  publish(Events::OpenHeroDetails{&sarah()});
  run.wait(1);
  const auto& name = *seen("HeroDetailsScreen/Name").get<engine::Label>();
  for (const double reads : {0.05, 0.15, 0.25, 0.35}) {
    CAPTURE(reads);
    // Leafs on twice: the first name gets the given time to be written, and the second click is
    // followed by no wait at all. The writing of the first name may thus be cut off at its start,
    // its middle or near its end.
    for (const double seconds : {reads, 0.0}) {
      seen("HeroDetailsScreen/Next").get<engine::Button>()->click();
      run.wait(seconds);
    }
    // Read after the second click, since the length differs from hero to hero.
    const int whole = name.characterCount();
    int written = 0;
    for (int frame = 0; frame < 60; frame++) {
      run.wait(1 / 60.0);
      // A negative number means that all letters are visible, and a number above the length counts
      // as the whole name. Without this, the comparison below could see a step back at the end.
      const int letters = name.visibleCharacters() < 0 ? whole : std::min(name.visibleCharacters(), whole);
      // The number of letters may never fall during these 60 frames, or the name would be seen to
      // start anew.
      CHECK(letters >= written);
      written = letters;
    }
    CHECK(written == whole);
  }
}

TEST_CASE_FIXTURE(HeroWindows,
                  "a hero with the cards for his next level calls until he gets it, though a step is missing") {
  publish(Events::OpenHeroDetails{&sarah()});
  run.wait(1);
  CHECK_FALSE(isSeen("HeroDetailsScreen/Ready"));
  grant(RewardType::HeroCard, sarah().GetCardsToLevelUp(), "Sarah");
  refresh();
  // Cards are no longer missing, but a step of the path is, so he can't rise yet. The sign must
  // show all the same.
  REQUIRE_FALSE(sarah().canLevelUp());
  CHECK(isSeen("HeroDetailsScreen/Ready"));
  publish(Events::OpenHeroes{&sarah()});
  run.wait(1);
  CHECK(isSeen("LegendsScreen/Cards/Ready"));  // also after the player has seen his page
}

TEST_CASE_FIXTURE(HeroWindows,
                  "whoever waits for cards is led to an upgrade beside the way, however far below it lies") {
  grant(RewardType::Currency, 50000, "Bucks");
  grant(RewardType::HeroCard, 60, "Sarah");
  refresh();
  const Meta::NodePlace side{1, 0, 1};
  // Goes up the path until the node beside the way is next, or until no further step can be taken.
  // That node is left out on purpose.
  while (sarah().canTakeNextStep() && sarah().nextHeroPathNode() != side) {
    if (const auto node = sarah().nextHeroPathNode()) REQUIRE(sarah().UnlockHeroPathNode(*node));
    else REQUIRE(sarah().ClaimOrLevelUp());
  }
  // Nodes of higher levels are unlocked, so that the one left out lies well below the end of the
  // path.
  for (const Meta::NodePlace above : {Meta::NodePlace{2, 0, 1}, {3, 0, 1}, {3, 1, 2}})
    REQUIRE(sarah().UnlockHeroPathNode(above));
  const auto next = [this] { return seen("HeroDetailsScreen/NextStep").get<engine::Label>()->text(); };
  const int bucks = player->data.wallet.Get(Server::Currency::Bucks);
  // With all the money gone, no upgrade can be paid, and cards are what the page names as the next
  // step.
  REQUIRE(player->data.wallet.Pay(bucks, Server::Currency::Bucks));
  publish(Events::OpenHeroDetails{&sarah()});
  run.wait(1);
  CHECK(next().ends_with("Hero cards"));
  // The money returns to the local wallet without a refresh or a new visit. The page has to notice
  // this by itself and now name the node that was left out.
  player->data.wallet.Add(bucks, Server::Currency::Bucks);  // money that comes while the page is open
  CHECK(next().starts_with("Fresh Ammo"));
  seen("HeroDetailsScreen/Buttons/Upgrade").get<engine::Button>()->click();
  run.wait(4);  // the path scrolls to the next node
  CHECK(isSeen("HeroPathScreen/Glow"));
}

TEST_CASE_FIXTURE(HeroWindows, "a booster that he lacks leads to the shop while it is among the day's deals") {
  openShop();
  publish(Events::OpenBoosterDeck{&sarah(), 0});
  run.wait(1);
  seen("BoosterDeckScreen/Cards").below<engine::Button>(engine::Search::ActiveOnly)->click();
  run.wait(1);
  CHECK(isSeen("BoosterDetailsDialog/Note"));
  CHECK_FALSE(isSeen("BoosterDetailsDialog/Shop"));
  Meta::ShopDataRaw shop;
  // All of the hero's boosters become deals, so it doesn't matter which of them the open dialog
  // shows.
  for (const auto& card : service<Meta::BoostersManager>().GetBoostersForHero(sarah()))
    shop.dailyDeals.dailyDeals.push_back(
        {.reward = {RewardType::BoosterCard, 1, 0, 0, R"({"id":")" + card.booster->fullId + R"(","h":"Sarah"})"},
         .availableToBuy = 1});
  service<Meta::ShopManager>().Load(shop);
  // The dialog stays open during this. Its button has to appear through the event, as no time
  // passes before the check.
  publish(Events::ShopUpdated{});
  CHECK(isSeen("BoosterDetailsDialog/Shop"));
}

TEST_CASE_FIXTURE(HeroWindows,
                  "whoever has no place for boosters yet reads how to get one; later each leads to them, and takes one "
                  "if it is open") {
  auto& boosters = service<Meta::BoostersManager>();
  // Goes back to the hero's page each time and presses the button of the given slot there, counted
  // from 0.
  const auto press = [&](size_t slot) {
    publish(Events::OpenHeroDetails{&sarah()});
    run.wait(1);
    seen("HeroDetailsScreen/BoosterSlots").all<engine::Button>().at(slot)->click();
    run.wait(1);
  };
  press(1);
  // No slot is open yet, so a dialog explains this in place of the deck.
  CHECK(isSeen("GenericDialog"));
  CHECK_FALSE(isSeen("BoosterDeckScreen"));
  run.key(engine::Key::Back);
  run.wait(1);

  grant(RewardType::Currency, 50000, "Bucks");
  CHECK(send<Server::DebugAddAllBoostersServerAction>("Sarah")->isSuccess());
  refresh();
  while (!boosters.GetSlots(sarah())[0].isUnlocked) REQUIRE(sarah().UnlockHeroPathNode(*sarah().nextHeroPathNode()));
  // The path was climbed just until the first slot opened. Both slots lead to the deck, but a
  // booster can be put only into slot 0.
  for (size_t slot : {0, 1}) {
    CAPTURE(slot);
    press(slot);
    REQUIRE(isSeen("BoosterDeckScreen"));
    seen("BoosterDeckScreen/Cards").below<engine::Button>(engine::Search::ActiveOnly)->click();
    run.wait(1);
    REQUIRE(isSeen("BoosterDetailsDialog"));
    CHECK(isSeen("BoosterDetailsDialog/Equip") == (slot == 0));
    run.key(engine::Key::Back);
    run.wait(1);
  }
}

TEST_CASE_FIXTURE(HeroWindows, "what an info button tells stays until the next touch, and its button takes it back") {
  publish(Events::OpenBoosterDeck{&sarah(), 0});
  run.wait(1);
  const auto isTold = [&] { return isSeen("SpecialElementsOverlay/Text"); };
  // In the first round the info button itself is touched again: that touch closes the text and
  // must not open it once more. In the second round any other spot does it.
  for (const char* end : {"BoosterDeckScreen/Info", "BoosterDeckScreen/SeasonText"}) {
    CAPTURE(std::string(end));
    CHECK(run.tap("BoosterDeckScreen/Info"));
    // Half a minute shows that the text doesn't vanish by itself.
    run.wait(30);
    CHECK(isTold());
    run.tap(end);
    run.wait(1);
    CHECK_FALSE(isTold());
  }
}

TEST_CASE_FIXTURE(HeroWindows, "a booster that he has, but can't put into a slot, says why") {
  auto& boosters = service<Meta::BoostersManager>();
  grant(RewardType::Currency, 50000, "Bucks");
  for (const char* id : {"DoubleDamage", "MedkitBoost"})  // one for attacks, one for defence
    grant(RewardType::BoosterCard, 1, R"({"h":"Sarah","id":")" + std::string(id) + R"("})");
  refresh();
  while (!boosters.GetSlots(sarah())[0].isUnlocked) REQUIRE(sarah().UnlockHeroPathNode(*sarah().nextHeroPathNode()));
  // Which slot the deck is opened for, which of its active buttons is pressed, counted from 0, and
  // the reason that the dialog has to give.
  struct Case {
    int slot;
    size_t card;
    std::string why;
  };
  // The booster for attacks goes into slot 0. It is the first card in the cases below, and so
  // "Equipped" there, while for slot 1 the lock is named first.
  for (const auto& card : boosters.GetBoostersForHero(sarah()))
    if (card.booster->fullId == "DoubleDamage") boosters.EquipBooster(card, 0);
  for (const auto& [slot, card, why] : {Case{0, 0, "Equipped"}, Case{0, 2, "Only offensive boosters fit this slot"},
                                        Case{1, 0, "This slot is still locked"}}) {
    CAPTURE(why);
    publish(Events::OpenBoosterDeck{&sarah(), slot});
    run.wait(1);
    // The mark for the booster in use belongs to slot 0, so it must be missing when the deck is
    // opened for slot 1.
    CHECK(isSeen("BoosterDeckScreen/Cards/Here") == (slot == 0));
    seen("BoosterDeckScreen/Cards").all<engine::Button>(engine::Search::ActiveOnly).at(card)->click();
    run.wait(1);
    CHECK_FALSE(isSeen("BoosterDetailsDialog/Equip"));
    CHECK(seen("BoosterDetailsDialog/WhyNot").get<engine::Label>()->text() == why);
    run.key(engine::Key::Back);  // closes the dialog; the next one closes the screen
    run.wait(1);
    run.key(engine::Key::Back);
    run.wait(1);
  }
}

TEST_CASE_FIXTURE(HeroWindows, "boosters have their full size, however soon another rarity is chosen") {
  publish(Events::OpenBoosterDeck{&sarah(), 0});
  run.wait(1);
  // Each choice comes 0.1 seconds after the last one, so the cards are filled again while they may
  // still be growing.
  for (size_t filter : {2, 3, 0}) {
    seen("BoosterDeckScreen/Filters").all<engine::Button>().at(filter)->click();
    run.wait(0.1);
  }
  run.wait(1);
  const auto& cards = *seen("BoosterDeckScreen/Cards").get<engine::RowList>();
  // Exactly 1, not nearly: a card whose growth was cut off would keep a smaller size.
  for (int i = 0; i < 9; i++) CHECK(cards.rowAt(i)->localScale().x == 1);
}

TEST_CASE_FIXTURE(HeroWindows, "boosters tell when the next tier comes, also over the end of a season") {
  const auto& season = service<Meta::SeasonManager>();
  const auto textIn = [&](std::string_view path) { return seen(path).get<engine::Label>()->text(); };
  // Jumps to the given distance from the season's end. With 20 days left and days = 12, it skips 8
  // days, or 691200 seconds; with -0.5 it lands 43200 seconds after the end.
  const auto daysBeforeEnd = [&](double days) {  // below 0: in the next season
    skipTime(season.secondsToEnd() - int(days * 86400));
    refresh();
    publish(Events::OpenBoosterDeck{&sarah(), 0});
    run.wait(1);
  };
  grant(RewardType::Currency, 50000, "Atoms");
  grant(RewardType::BoosterCard, 1, R"({"h":"Sarah","id":"MedkitBoost"})");
  // The numbers have to fall, because time is only skipped forward. 7.5 and 5 lie on either side
  // of the 7 days.
  for (const double days : {12., 7.5, 5.}) {  // in a season's last 7 days, no higher tier is announced
    CAPTURE(days);
    daysBeforeEnd(days);
    const std::string text = textIn("BoosterDeckScreen/SeasonText");
    CHECK(text.starts_with("Up to tier "));
    CHECK((text.find("· Tier") != std::string::npos) == (days > 7));
  }
  const auto openFirst = [&] {
    seen("BoosterDeckScreen/Cards").below<engine::Button>(engine::Search::ActiveOnly)->click();
    run.wait(1);
  };
  openFirst();
  // Three rounds raise the booster from tier 1 to tier 4. A double tap must count once in each, or
  // the note at the end would name another tier than 5.
  for (int tier = 1; tier < 4; tier++) {
    REQUIRE(isSeen("BoosterDetailsDialog/Upgrade"));
    for (int i = 0; i < 2; i++) seen("BoosterDetailsDialog/Upgrade").get<engine::Button>()->click();  // a double tap
    run.wait(0.5);
  }
  refresh();  // the server is told of the upgrades while the season still allows them
  menu->open("MainScreen");
  run.wait(1);
  // Half a day into the next season. The deck is opened anew, so its texts are made from the new
  // dates.
  daysBeforeEnd(-0.5);
  openFirst();
  CHECK(textIn("BoosterDetailsDialog/Note").starts_with("Tier 5 in 20d"));  // 20 days and some hours
}

TEST_CASE_FIXTURE(HeroWindows, "home's sign beside a hero tells of his mastery's rewards, too") {
  menu->open("MainScreen");
  run.wait(1);
  CHECK_FALSE(isSeen("MainScreen/Upgrade"));
  // The sign was missing before and nothing but mastery is granted, so its rewards alone must
  // bring it up.
  grant(RewardType::MasteryPathExperience, 100000, "Sarah");
  refresh();
  CHECK(isSeen("MainScreen/Upgrade"));
}
