// BoosterDeckScreen shows all boosters that a hero can use, BoosterDetailsDialog shows one of them.
#include "engine/effects/Particles.h"
#include "engine/world/MeshImage.h"
#include "framework/gui/PooledWithMoveShow.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/TimeToRead.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/progression/SeasonManager.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

struct OpenBooster {
  Meta::PlayerLegend* hero;
  std::string booster;
  int slot;
};

class BoosterGui : public GUIElement {
 public:
  void show(const Meta::BoosterInDeck& card, int slot, bool fits) {
    m_Open = {card.forHero, card.booster->fullId, slot};
    const Meta::HeroText text = boosterText(card.forHero->all(), *card.booster, card.tier);
    const Color rarity = RaritiesGui::GetUiColor(card.booster->rarity);
    get<Image>()->setColor(card.isOwned() && fits ? rarity : mix(rarity, *paletteColor("raised"), 0.55f));
    RaritiesGui::ShowMarks(m_Marks, card.booster->rarity);
    m_Icon->setSprite(text.icon);
    m_Icon->setAlpha(card.isOwned() && fits ? 1 : 0.4f);
    m_Name->setText(text.name);
    m_Name->setColor(RaritiesGui::GetTextColor(card.booster->rarity));
    m_Text->setText(text.description);
    m_Tier->object().setActive(card.isOwned());
    m_Tier->setText(translated("ID_TierX", card.tier));
    m_Tier->get<Image>()->setColor(*paletteColor(fits ? "action" : "dim"));
    m_Style->setSprite("booster-" + std::string(nameOf(card.booster->styleType)));
    m_Lock->setActive(!card.isOwned());
    m_Worn->setActive(card.selectedInSlot >= 0);
    m_Here->setActive(card.selectedInSlot == slot);
  }
  void press() { m_EventAggregator->Publish(m_Open); }
  FIELDS(m_Marks, m_Icon, m_Name, m_Text, m_Tier, m_Style, m_Lock, m_Worn, m_Here)

 private:
  OpenBooster m_Open;
  std::vector<Ref<Image>> m_Marks;
  Ref<Image> m_Icon, m_Style;
  Ref<Label> m_Name, m_Text, m_Tier;
  Ref<Object> m_Lock, m_Worn, m_Here;  // m_Worn: the hero wears it in any slot; m_Here: in the slot being filled
};
COMPONENT(BoosterGui)
OPERATION(BoosterGui, press)

// Narrows the deck to boosters of one rarity, and tells how many of those the hero has.
class BoosterDeckBottomRarityGui : public GUIElement {
 public:
  void show(const std::string& name, Color color, Color textColor, int owned, int all, bool isChosen,
            std::function<void()> pressed) {
    m_Pressed = std::move(pressed);
    get<Image>()->setColor(isChosen ? color : *paletteColor("raised"));
    m_Name->setText(name);
    m_Name->setColor(isChosen ? *paletteColor("white") : textColor);
    m_Count->setText(NumberFormatting::Format(owned) + "/" + NumberFormatting::Format(all));
  }
  void press() { m_Pressed(); }
  FIELDS(m_Name, m_Count)

 private:
  std::function<void()> m_Pressed;
  Ref<Label> m_Name, m_Count;
};
COMPONENT(BoosterDeckBottomRarityGui)
OPERATION(BoosterDeckBottomRarityGui, press)

class BoosterDeckScreen : public GUIScreen {
 public:
  NEEDS(m_BoostersManager, m_LegendsManager, m_Season)
  void ShowFor(const Events::OpenBoosterDeck& wanted) {
    m_Hero = wanted.hero;
    m_Slot = std::max(wanted.slot, 0);
    m_Filter = ALL;
    ShowScreen();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Style = m_BoostersManager->GetSlots(*m_Hero).at(size_t(m_Slot)).style;
    m_Face->setMesh(m_Hero->skinName());
    m_Title->setText(translated("ID_SelectXBooster", boosterStyleText(*m_LegendsManager, m_Style)));
    m_SeasonText->setText(seasonText());
    m_Boosters = m_BoostersManager->GetBoostersForHero(*m_Hero);
    showFilter();
    if (m_Filter != ALL)
      std::erase_if(m_Boosters, [this](const auto& card) { return card.booster->rarity != m_Filter; });
    std::stable_sort(m_Boosters.begin(), m_Boosters.end(), [this](const auto& one, const auto& other) {
      return order(one) != order(other) ? order(one) < order(other) : titleOf(one) < titleOf(other);
    });
    m_Cards->show(int(m_Boosters.size()), [this](int i, Object& row) {
      const Meta::BoosterInDeck& card = m_Boosters[size_t(i)];
      row.get<BoosterGui>()->show(card, m_Slot, card.CanUseForSlotType(m_Style));
    });
  }
  void ConnectEvents() override {
    refreshOn<Events::BoosterDeckChanged>();
    hear<Events::BoosterEquipped>([this](const Events::BoosterEquipped& equipped) {
      m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero, equipped.slotId});
    });
  }
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero}); }
  FIELDS(m_Face, m_Title, m_SeasonText, m_Filters, m_Cards)

 private:
  static constexpr int ALL = -1;
  // Tells the highest tier that boosters can have now, and when a higher tier comes. In a season's last part no higher
  // one comes.
  std::string seasonText() const {
    const auto written = [this](int seconds) { return NumberFormatting::FormatTimeShort(seconds, *m_Localization); };
    const bool hasSeason = m_Season && m_Season->hasSeason();
    const int tier = m_BoostersManager->maxTier();
    const std::string text = translated("ID_BoostersUpToTierX", tier);
    if (!hasSeason) return text;
    if (m_Season->isLastSeasonPart())
      return text + " · " + translated("ID_SeasonEndsInX", written(m_Season->secondsToEnd()));
    return text + " · " + translated("ID_TierXAvailableInY", tier + 1, written(m_Season->secondsToNewPart()));
  }
  void showFilter() {
    m_Filters->show(memberCount<Meta::Rarity>() + 1, [this](int i, Object& object) {
      const int rarity = i - 1;  // the first filter shows boosters of all rarities
      int owned = 0, all = 0;
      for (const Meta::BoosterInDeck& card : m_Boosters)
        if (rarity == ALL || card.booster->rarity == rarity) {
          all++;
          owned += card.isOwned();
        }
      object.get<BoosterDeckBottomRarityGui>()->show(
          rarity == ALL ? translated("ID_All") : translated("ID_Rarity_" + std::string(nameOf(Meta::Rarity(rarity)))),
          rarity == ALL ? *paletteColor("friend") : RaritiesGui::GetUiColor(rarity),
          rarity == ALL ? *paletteColor("white") : RaritiesGui::GetTextColor(rarity), owned, all, rarity == m_Filter,
          [this, rarity] { filterBy(rarity); });
    });
  }

  void filterBy(int rarity) {
    const bool isOther = std::exchange(m_Filter, rarity) != rarity;
    Initialize();
    m_Cards->scrollTo(0);
    if (isOther) m_Cards->get<PooledWithMoveShow>()->begin();
  }

  // Boosters that the player has and that fit the slot come first, then others that he has, then the rest; in each
  // group rare ones come before common ones.
  int order(const Meta::BoosterInDeck& card) const {
    const int group = !card.isOwned() ? 1000 : card.CanUseForSlotType(m_Style) ? 0 : 100;
    return group + 10 - card.booster->rarity;
  }

  std::string titleOf(const Meta::BoosterInDeck& card) const {
    return translated("ID_Booster_" + card.booster->fullId);
  }

  Ref<Meta::BoostersManager> m_BoostersManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<Meta::SeasonManager> m_Season;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Slot = 0, m_Filter = ALL;
  BoosterStyleType m_Style = BoosterStyleType::Any;
  std::vector<Meta::BoosterInDeck> m_Boosters;
  Ref<MeshImage> m_Face;  // of the hero whose boosters these are
  Ref<Label> m_Title, m_SeasonText;
  Ref<Tiles> m_Filters;
  Ref<RowList> m_Cards;
};
COMPONENT(BoosterDeckScreen)
OPENED_BY(BoosterDeckScreen, Events::OpenBoosterDeck)

class BoosterDetailsDialog : public GUIDialog {
 public:
  NEEDS(m_BoostersManager, m_LegendsManager, m_ShopManager, m_Season)
  void ShowFor(const OpenBooster& wanted) {
    m_Hero = wanted.hero;
    m_Id = wanted.booster;
    m_Slot = wanted.slot;
    ShowDialog();
  }

  void Initialize() override {
    const auto card = booster();
    if (!card) return;
    const Meta::HeroText text = boosterText(*m_LegendsManager, *card->booster, card->tier);
    const bool canGrow = card->isOwned() && m_BoostersManager->nextTierAvailable(*card);
    m_Title->setText(text.name);
    m_Picture->setSprite(text.icon);
    m_Plate->setColor(RaritiesGui::GetUiColor(card->booster->rarity));
    m_Rarity->setText(translated("ID_Rarity_" + std::string(nameOf(Meta::Rarity(card->booster->rarity)))));
    m_Tier->setText(m_Hero->name() + " · " +
                    (card->isOwned() ? translated("ID_TierX", card->tier) : translated("ID_Locked")) + " · " +
                    boosterStyleText(*m_LegendsManager, card->booster->styleType));
    m_Text->setText(text.description);
    m_Next->setText(canGrow ? Graphic::ColorPreset::ColorText(translated("ID_TierX", card->tier + 1) + ":",
                                                              Graphic::ColorPreset::get().maxBoosterTierGreen) +
                                  " " + boosterText(*m_LegendsManager, *card->booster, card->tier + 1).description
                            : "");
    showSlot(*card);
    m_Upgrade->setActive(canGrow);
    if (canGrow)
      m_Upgrade->get<Label>()->setText(translated("ID_Upgrade") + " <icon=Atoms> " +
                                       NumberFormatting::Format(m_BoostersManager->GetConvertCost(*card)));
    const bool isSold = !card->isOwned() && m_ShopManager->IsSpecificBoosterInShop(*card);
    m_Shop->setActive(isSold);
    m_Note->object().setActive(!canGrow && !isSold);
    m_Note->setText(!card->isOwned()    ? translated("ID_BoostersComeInCrates")
                    : card->isMaxTier() ? translated("ID_MaxTierReached")
                                        : whenNextTierComes(card->tier + 1));
    m_Note->setColor(*paletteColor(card->isOwned() ? "friend" : "dim"));
  }
  void ConnectEvents() override { refreshOn<Events::BoosterDeckChanged, Events::ShopUpdated>(); }
  void onDisabled() override {
    m_Burst->clear();
    GUIDialog::onDisabled();
  }

  void equip() {
    if (auto card = booster()) m_BoostersManager->EquipBooster(*card, m_Slot);
    HideDialog();
  }
  void upgrade() {
    const auto card = booster();
    if (!card || !m_TimeToRead.isOver() || !m_BoostersManager->ConvertBooster(*card)) return;
    m_TimeToRead.begin();
    m_Burst->play();
  }
  void visitShop() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenShop{ShopSection::DailyDeals});
  }
  FIELDS(m_Title, m_Picture, m_Plate, m_Rarity, m_Tier, m_Text, m_Next, m_Equip, m_WhyNot, m_Upgrade, m_Shop, m_Note,
         m_Burst)

 private:
  void showSlot(const Meta::BoosterInDeck& card) {
    const Meta::BoosterSlot slot = m_BoostersManager->GetSlots(*m_Hero).at(size_t(m_Slot));
    const bool isHere = card.selectedInSlot == m_Slot, fits = card.CanUseForSlotType(slot.style);
    const bool canEquip = card.isOwned() && slot.isUnlocked && fits && !isHere;
    m_Equip->setActive(canEquip);
    m_WhyNot->object().setActive(card.isOwned() && !canEquip);
    m_WhyNot->setColor(*paletteColor(isHere ? "friend" : "enemy"));
    m_WhyNot->setText(translated(isHere                                      ? "ID_Equipped"
                                 : !slot.isUnlocked                          ? "ID_BoosterSlotLocked"
                                 : slot.style == BoosterStyleType::Offensive ? "ID_OnlyOffensiveBoostersFit"
                                                                             : "ID_OnlyDefensiveBoostersFit"));
  }
  std::string whenNextTierComes(int tier) const {
    if (!m_Season || !m_Season->hasSeason() || m_Season->isLastSeasonPart())
      return translated("ID_TierXNotAvailable", tier);
    const int partsBetween = tier - m_Season->maxBoosterTierInSeasonPart() - 1;
    const int seconds = m_Season->secondsToNewPart() + partsBetween * int(m_Season->rawData().partDuration);
    return translated("ID_TierXAvailableInY", tier, NumberFormatting::FormatTime(seconds, *m_Localization));
  }
  std::optional<Meta::BoosterInDeck> booster() {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    for (const Meta::BoosterInDeck& card : m_BoostersManager->GetBoostersForHero(*m_Hero))
      if (card.booster->fullId == m_Id || m_Id.empty()) return card;
    return std::nullopt;
  }

  Ref<Meta::BoostersManager> m_BoostersManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::ShopManager> m_ShopManager;
  OptionalRef<Meta::SeasonManager> m_Season;
  Ref<Meta::PlayerLegend> m_Hero;
  std::string m_Id;
  int m_Slot = 0;
  TimeToRead m_TimeToRead;
  Ref<Label> m_Title, m_Rarity, m_Tier, m_Text, m_Next, m_WhyNot, m_Note;
  Ref<Image> m_Picture, m_Plate;
  Ref<Object> m_Equip, m_Upgrade, m_Shop;
  Ref<Particles> m_Burst;
};
COMPONENT(BoosterDetailsDialog)
OPERATION(BoosterDetailsDialog, equip)
OPERATION(BoosterDetailsDialog, upgrade)
OPERATION(BoosterDetailsDialog, visitShop)
OPENED_BY(BoosterDetailsDialog, OpenBooster)

}  // namespace QV::Gui
