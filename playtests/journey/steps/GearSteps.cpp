// Gear: three pieces that fit become a better one, and what is better is worn.
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/LegendsManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// Merges gear until nothing more can be merged, then puts on pieces until none in the inventory
// beats what the selected hero wears. Both loops ask the game's manager again after each round,
// while the touches go by the marks that the list shows on its pieces.
static const Answer BETTER_GEAR{"GearMergeDialog", "Tap"};

static const QV::Meta::WeaponAttachmentsManager& gear() {
  return Traveller::services().get<QV::Meta::WeaponAttachmentsManager>();
}
// Counts for the selected hero only. Each piece put on can change the result, so useGear asks anew
// before every round.
static int piecesToWear() {
  const std::string hero = Traveller::services().get<QV::Meta::LegendsManager>().selected->definitionName();
  return int(std::ranges::count_if(gear().GetAllItemsInInventory(hero),
                                   [&](const auto& piece) { return gear().isBetterThanWorn(piece, hero); }));
}

// Touches a piece of gear in the list, which has the useful ones first.
static bool touchPiece(Traveller& player, bool (*isWanted)(const engine::Object&)) {
  // Null means that no piece in the list has the wanted marks; then nothing is tapped and the
  // caller gives up.
  const engine::Object* piece = player.findInList("WeaponsDialog/Tabs/View", isWanted);
  if (piece) player.tapOn(*piece);
  return piece;
}
static bool isUseful(const engine::Object& piece) { return piece.find("News", engine::Search::ActiveOnly); }
static bool fitsToo(const engine::Object& piece) {
  return !piece.find("Used", engine::Search::ActiveOnly) && !piece.find("Locked", engine::Search::ActiveOnly);
}

// Three touches fill the merge: a marked piece first, then two that are neither used nor locked. A
// missing piece stops the chain before Merge is pressed.
static bool merge(Traveller& player) {
  return touchPiece(player, isUseful) && touchPiece(player, fitsToo) && touchPiece(player, fitsToo) &&
         player.press("WeaponsDialog/Merging/Merge") && player.run.until("GearMergeDialog") && player.takeAll();
}
static bool wear(Traveller& player) {
  if (!touchPiece(player, isUseful) || !player.press("GearEquipDialog/ToEquip/Equip")) return false;
  player.leave();
  return player.run.gone("GearEquipDialog");
}

static bool useGear(Traveller& player) {
  if (!player.press("MainScreen/Gear") || !player.until("WeaponsDialog/ToMerging")) return false;
  // Merging comes first because its result may be better than what is worn, and the loop below
  // then puts it on. The merging view is opened, and left again, only if there is something to
  // merge.
  if (gear().CanMergeAnything()) {
    if (!player.press("WeaponsDialog/ToMerging")) return false;
    // A failed merge ends the visit; otherwise the same merge would be tried without end.
    while (gear().CanMergeAnything())
      if (!merge(player)) return false;
    player.picture("merged gear", 0);
    player.leave();
  }
  while (piecesToWear() > 0)
    if (!wear(player)) return false;
  player.picture("gear", 0);
  return player.goHome();
}

// Adds one for any possible merge: two better pieces and a merge give 3. The sum is 0 exactly when
// both loops of useGear would have nothing to do.
static const Habit GEAR{"gear", Habit::Takes, [] { return piecesToWear() + gear().CanMergeAnything(); }, useGear};
