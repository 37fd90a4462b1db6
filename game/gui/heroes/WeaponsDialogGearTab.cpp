/*
 * Shows a hero's gear slots or, in a second view, three places for merging, above a list of the
 * player's pieces. Initialize draws whichever view m_IsMerging selects and rebuilds m_Items, so
 * the methods that change the choice call it afterwards. In the gear view a press opens the piece;
 * in merging it goes to put() or takeBack(), which edit m_Chosen and m_Copies. The first chosen
 * piece governs the rest: it decides what the other places need and what the list offers.
 * mergeAsync and mergeAllAsync hand the work to the manager and publish the outcome.
 */
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gear/GearEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/heroes/HeroTab.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/GearTexts.h"
#include "game/heroes/HeroEvents.h"

namespace QV::Gui {

// The gear that a hero wears, and all other pieces that the player has. In the second view, three pieces are merged
// into a better one.
class WeaponsDialogGearTab : public HeroTab {
 public:
  NEEDS(m_Gear)

  void Initialize() override {
    m_Equipment->setActive(!m_IsMerging);
    m_Merging->setActive(m_IsMerging);
    m_SortText->setText(translated(m_ByType ? "ID_ByType" : "ID_ByQuality"));
    if (m_IsMerging) showMerging();
    else showEquipment();
    m_Items = items();
    m_Empty->setActive(m_Items.empty());
    m_Pieces->show(int(m_Items.size()), [this](int i, Object& cell) { fill(m_Items[size_t(i)], cell); });
  }
  void ConnectEvents() override {
    refreshOn<Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp, Events::BlueprintBalanceChanged,
              Events::HeroDataChanged>();
  }
  void onDisabled() override {
    // The next opening starts with the hero's gear and no pieces chosen; the order of sorting is
    // kept.
    m_IsMerging = false;
    m_Chosen = {};
    HeroTab::onDisabled();
  }

  bool goBack() override {
    // False leaves the step back to the dialog, which then closes; true means that it was used up
    // here.
    if (!m_IsMerging) return false;
    // Emptied before turnTo, since the list is filtered by the first chosen piece even in the gear
    // view.
    m_Chosen = {};
    turnTo(false);
    return true;
  }
  void sort() {
    m_ByType = !m_ByType;
    Initialize();
  }
  void beginMerging() { turnTo(true); }
  void merge() { (void)mergeAsync(); }
  void mergeAll() { (void)mergeAllAsync(); }
  FIELDS(m_Equipment, m_Model, m_Slots, m_Health, m_Armor, m_Power, m_CanMerge, m_Merging, m_Places, m_Result, m_Need,
         m_Gains, m_Merge, m_MergeAll, m_CanMergeAll, m_SortText, m_Empty, m_Pieces)

 private:
  struct Item {
    AttachmentRaw piece;
    WeaponAttachmentSlot slot;
    // In the view of the hero's gear: the best piece for its slot, if it is better than what he wears. In the view for
    // merging: the piece can be merged.
    bool isUseful;
    bool isUsed;     // chosen for the present merge
    bool fitsFirst;  // it can be merged with the first chosen piece, even if no place is free
    int wearers;     // for merging: how many heroes wear such a piece; 0 for all but the first of equal pieces
    int copy;        // how many equal items stand before it
  };

  // Switches between the hero's gear and merging, and scrolls to the top, where the most useful pieces stand.
  void turnTo(bool isMerging) {
    m_IsMerging = isMerging;
    Initialize();
    m_Pieces->scrollTo(0);
  }

  // ---- What the hero wears

  void showEquipment() {
    m_Model->show(HeroLook::of(*m_Hero));
    m_Slots->show(Meta::WeaponAttachmentsManager::SLOTS,
                  [this](int i, Object& place) { showSlot(WeaponAttachmentSlot(i), *place.get<WAItemRecordGui>()); });
    m_Health->setText(NumberFormatting::Format(m_Hero->currentHealth()));
    m_Armor->setText(NumberFormatting::Format(m_Hero->currentArmorCap()));
    m_Power->setText(NumberFormatting::Format(m_Hero->currentFirePower()));
    m_CanMerge->setActive(m_Gear->CanMergeAnything());
  }
  void showSlot(WeaponAttachmentSlot id, WAItemRecordGui& place) {
    const AttachmentSlotRaw& slot = m_Gear->GetSlot(id);
    const AttachmentRaw* worn = slot.GetEquippedAttachment(m_Hero->definitionName());
    if (!worn) {
      place.showPlace(id);
      return place.setName(translated(DataPresets::preset<DataPresets::GearTypePreset>(id).locId));
    }
    // The slot's level may not count in full for this hero and this piece. With a slot of level 30
    // of which 20 count, the place shows "20 / 30" and is marked as limited.
    const int used = m_Gear->GetUsedLevel(slot.level, m_Hero->levelClampedGui(), worn->quality);
    // The piece is copied into the callback, as the slot's record may have changed by the time of
    // the press.
    place.showPiece(*worn, [this, piece = *worn] { m_EventAggregator->Publish(OpenGear{m_Hero, piece}); });
    const bool isLimited = used < slot.level;
    place.setLevel(isLimited ? NumberFormatting::Format(used) + " / " + NumberFormatting::Format(slot.level)
                             : translated("ID_LevelX", used),
                   isLimited);
    place.setNews(m_Gear->CanUpgradeSlot(id, m_Hero->definitionName(), m_Hero->levelClampedGui()));
  }

  // ---- Merging

  bool isStarted() const { return !m_Chosen[0].id.empty(); }
  // The first gap, not the number of pieces: if the second of three pieces is taken back, this
  // gives 1 although place 2 is still filled.
  int freePlace() const {  // 3: no place is free
    int place = 0;
    while (place < 3 && !m_Chosen[size_t(place)].id.empty()) place++;
    return place;
  }
  void showMerging() {
    m_Places->show(3, [this](int i, Object& object) { showPlace(i, *object.get<WAItemRecordGui>()); });
    const bool isReady = freePlace() == 3;
    // The result can be seen from the first piece on, but stays faded until all three places are
    // filled. A press on it takes back the first piece, and with it the whole choice.
    if (isStarted()) m_Result->showPiece(better(), [this] { takeBack(0); });
    else m_Result->showNothing();
    m_Result->setFaded(!isReady);
    m_Need->setText(needText());
    m_Gains->setText(isStarted() ? gainsText() : "");
    m_Merge->setInteractable(isReady);
    m_MergeAll->setInteractable(m_Gear->CanMergeAll());
    m_CanMergeAll->setActive(m_Gear->CanMergeAll());
  }
  void showPlace(int i, WAItemRecordGui& place) {
    const AttachmentRaw& chosen = m_Chosen[size_t(i)];
    // The first place has no need of its own, and before it is filled the others have none either.
    const auto need = isStarted() && i > 0 ? m_Gear->NeedConcreteMergeItem(m_Chosen[0], i) : std::nullopt;
    if (!chosen.id.empty()) place.showPiece(chosen, [this, i] { takeBack(i); });
    else if (!need) place.showNothing();
    else if (need->isAnyOfSlot) place.showPlace(m_Gear->GetAttachmentSlot(need->piece.id), need->piece.quality);
    else place.showPiece(need->piece);
    // A faded picture is a piece that is still wanted, not one that was chosen.
    place.setFaded(chosen.id.empty() && need);
  }
  // Merging keeps the kind of piece and raises its quality by one. The list for merging leaves out
  // the top quality, so there is a next one.
  AttachmentRaw better() const { return {m_Chosen[0].id, m_Chosen[0].quality + 1}; }

  std::string needText() const {
    if (!isStarted()) return translated("ID_MergeChooseFirst");
    const int place = freePlace();
    // With all places filled there is nothing left to need, and the text says that the merge is
    // ready.
    const auto need = place < 3 ? m_Gear->NeedConcreteMergeItem(m_Chosen[0], place) : std::nullopt;
    if (!need) return translated("ID_MergeReady");
    // A need for one particular piece is told by its name; otherwise quality and type describe any
    // piece that would do.
    if (!need->isAnyOfSlot) return translated("ID_RequiresXGearUpgrade", Meta::gearName(*m_Localization, need->piece));
    using namespace DataPresets;
    const auto& quality = preset<GearQualityPreset>(std::to_string(need->piece.quality));
    const auto& kind = preset<GearTypePreset>(m_Gear->GetAttachmentSlot(need->piece.id));
    return translated(
        "ID_RequiresXGearUpgrade",
        translated("ID_GearXQualityTypeY", Graphic::ColorPreset::ColorText(translated(quality.locId), quality.color),
                   translated(kind.locId)));
  }
  std::string gainsText() const {
    std::string lines = Meta::gearName(*m_Localization, better()) + "\n";
    for (const Meta::GearGain& gain : gearGains(*m_Localization, *m_Hero, *m_Gear, m_Chosen[0]))
      lines += gain.text + "\n";
    return lines;
  }

  // Where this very piece lies among those to merge, and not an equal one; 3: it isn't chosen.
  int placeOf(const AttachmentRaw& piece, int copy) const {
    int place = 0;
    while (place < 3 && !(m_Chosen[size_t(place)] == piece && m_Copies[size_t(place)] == copy)) place++;
    return place;
  }
  void put(const Item& item) {
    // Tries the places in order, so a piece that doesn't fit place 1 may still go to place 2. If
    // no free place takes it, nothing changes.
    for (int place = isStarted() ? 1 : 0; place < 3; place++) {
      if (!m_Chosen[size_t(place)].id.empty()) continue;
      if (place > 0 && !m_Gear->CanMergeWith(m_Chosen[0], item.piece, place)) continue;
      m_Chosen[size_t(place)] = item.piece;
      // Has to change together with m_Chosen, or placeOf would find the wrong copy.
      m_Copies[size_t(place)] = item.copy;
      return Initialize();
    }
  }
  void takeBack(int place) {  // taking back the first piece empties the other places, too
    // m_Copies can keep its old numbers, as placeOf compares the piece as well.
    if (place == 0) m_Chosen = {};
    else m_Chosen[size_t(place)] = {};
    Initialize();
  }

  Task<> mergeAsync() {
    auto wait = Wait();
    // A copy, since the choice can change during the wait and is emptied before GearMerged needs
    // the pieces.
    const std::array<AttachmentRaw, 3> pieces = m_Chosen;
    const bool isMerged = co_await m_Gear->MergeAttachments(pieces);
    // After a failed merge the chosen pieces stay in their places.
    if (!isMerged) co_return;
    m_Chosen = {};
    Initialize();
    m_EventAggregator->Publish(GearMerged{m_Hero, pieces});
  }
  Task<> mergeAllAsync() {
    auto wait = Wait();
    // The manager picks the pieces itself, so a choice made by hand is dropped first.
    m_Chosen = {};
    Initialize();
    const std::vector<Server::RewardDataRaw> made = co_await m_Gear->MergeAll();
    if (!made.empty()) m_EventAggregator->Publish(Events::RewardsGranted{made, "", true});
  }

  // ---- What the player has

  bool canMerge(const AttachmentRaw& piece, const std::vector<AttachmentRaw>& all) const {
    // Before the first piece is chosen, the whole inventory decides whether a merge is possible.
    // After that, the piece must fit a place that is free now.
    if (!isStarted()) return m_Gear->CanMerge(piece, all);
    for (int place = 1; place < 3; place++)
      if (m_Chosen[size_t(place)].id.empty() && m_Gear->CanMergeWith(m_Chosen[0], piece, place)) return true;
    return false;
  }

  bool fitsFirst(const AttachmentRaw& piece) const {
    // Unlike canMerge, this ignores whether the places are taken. A piece thus keeps its rank in
    // the list when the last fitting place fills up.
    return isStarted() && (m_Gear->CanMergeWith(m_Chosen[0], piece, 1) || m_Gear->CanMergeWith(m_Chosen[0], piece, 2));
  }

  // For each slot the best piece, if it is better than what the hero wears there; else nullptr.
  std::array<const AttachmentRaw*, Meta::WeaponAttachmentsManager::SLOTS> toWear(
      const std::vector<AttachmentRaw>& all) const {
    std::array<const AttachmentRaw*, Meta::WeaponAttachmentsManager::SLOTS> best{};
    for (const AttachmentRaw& piece : all) {
      // A reference to the array's entry, so that the assignment below changes the array itself.
      const AttachmentRaw*& there = best[size_t(m_Gear->GetAttachmentSlot(piece.id))];
      // The first candidate has to beat the worn piece, later ones the best so far. If pieces of
      // quality 3, 4 and 4 all beat what he wears, the first 4 wins, as equal quality replaces
      // nothing.
      const bool isBetter =
          there ? there->quality < piece.quality : m_Gear->isBetterThanWorn(piece, m_Hero->definitionName());
      // Points into `all`, so the result may be used only as long as that list lives.
      if (isBetter) there = &piece;
    }
    return best;
  }

  // The pieces in the list, useful ones first. While the player chooses pieces for a merge, their order stays, so that
  // nothing moves under his finger.
  std::vector<Item> items() const {
    std::vector<Item> all;
    const AttachmentRaw* former = nullptr;
    int copies = 0;
    const auto pieces = m_Gear->GetAllItemsInInventory(m_IsMerging ? "" : m_Hero->definitionName());
    const auto toWear = this->toWear(pieces);
    for (const AttachmentRaw& piece : pieces) {
      const WeaponAttachmentSlot slot = m_Gear->GetAttachmentSlot(piece.id);
      // The top quality can't be merged further. With 6 qualities, counted from 0, pieces of
      // quality 5 are left out.
      if (m_IsMerging && size_t(piece.quality) + 1 == GEAR_QUALITIES) continue;
      // Once the first piece is chosen, pieces for other slots disappear from the list.
      if (isStarted() && slot != m_Gear->GetAttachmentSlot(m_Chosen[0].id)) continue;
      // Copies are counted among neighbours, so this relies on equal pieces standing next to each
      // other in the inventory.
      const bool isCopy = former && *former == piece;
      copies = isCopy ? copies + 1 : 0;
      const bool isUsed = placeOf(piece, copies) < 3;
      // For the hero's gear, the address decides, so just one of several equal pieces is marked.
      // For merging, a copy takes over the answer of the piece before it, which saves asking
      // again.
      const bool isUseful = !m_IsMerging ? toWear[size_t(slot)] == &piece
                            : isCopy     ? all.back().isUseful
                                         : canMerge(piece, pieces);
      const bool fits = isCopy ? all.back().fitsFirst : fitsFirst(piece);
      const int wearers = m_IsMerging && !isCopy ? wearersOf(piece, slot) : 0;
      all.push_back({piece, slot, isUseful, isUsed, fits, wearers, copies});
      // Set only after the item was added, so that `former` and all.back() are the same piece.
      former = &piece;
    }
    auto key = [this](const Item& item) {
      const int quality = item.piece.quality, slot = int(item.slot);
      // With a merge begun, a single slot is left in the list, so sorting by type would change
      // nothing.
      const bool isByType = m_ByType && !isStarted();
      // Chosen and fitting pieces share the top group with the useful ones; otherwise a piece
      // would jump down as soon as it was chosen.
      return std::tuple(item.isUseful || item.isUsed || item.fitsFirst, isByType ? slot : quality,
                        isByType ? quality : slot, std::string_view(item.piece.id));
    };
    // Greater keys come first, so quality 4 stands before 3. The stable sort leaves equal copies
    // in the order of their numbers.
    std::stable_sort(all.begin(), all.end(), [&](const Item& one, const Item& other) { return key(one) > key(other); });
    return all;
  }

  int wearersOf(const AttachmentRaw& piece, WeaponAttachmentSlot slot) const {
    return int(
        std::ranges::count_if(m_Gear->GetSlot(slot).equipped, [&](const auto& worn) { return worn.second == piece; }));
  }
  void fill(const Item& item, Object& object) {
    using Mark = WAItemRecordGui::Mark;
    auto& cell = *object.get<WAItemRecordGui>();
    cell.showPiece(item.piece, [this, item] { press(item); });
    // One mark is enough for equal pieces, and during a choice the marks for used and locked
    // pieces take over.
    cell.setNews(item.isUseful && item.copy == 0 && !isStarted());
    cell.setWearers(item.wearers);
    if (isStarted()) cell.setMark(item.isUsed ? Mark::Used : item.isUseful ? Mark::None : Mark::Locked);
  }
  void press(const Item& item) {
    if (!m_IsMerging) return m_EventAggregator->Publish(OpenGear{m_Hero, item.piece});
    // The copy number makes sure that the pressed piece itself is taken back, and not an equal
    // one.
    if (item.isUsed) takeBack(placeOf(item.piece, item.copy));
    else put(item);
  }

  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  bool m_IsMerging = false, m_ByType = false;
  std::array<AttachmentRaw, 3> m_Chosen;  // a piece without an id: its place is free
  std::array<int, 3> m_Copies{};          // Item::copy of each chosen piece
  // What the list shows now; rebuilt by Initialize, which is why the cells' callbacks hold copies
  // of their items.
  std::vector<Item> m_Items;
  Ref<Object> m_Equipment, m_Merging, m_CanMerge, m_CanMergeAll, m_Empty;
  Ref<HeroImage> m_Model;
  Ref<Tiles> m_Slots, m_Places;
  Ref<Label> m_Health, m_Armor, m_Power, m_Need, m_Gains, m_SortText;
  Ref<WAItemRecordGui> m_Result;
  Ref<Button> m_Merge, m_MergeAll;
  Ref<RowList> m_Pieces;
};
COMPONENT(WeaponsDialogGearTab)
OPERATION(WeaponsDialogGearTab, sort)
OPERATION(WeaponsDialogGearTab, beginMerging)
OPERATION(WeaponsDialogGearTab, merge)
OPERATION(WeaponsDialogGearTab, mergeAll)

}  // namespace QV::Gui
