#include "framework/gui/WindowKit.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/LookImage.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/looks/CustomizationsManager.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

// Something that a hero can wear.
struct Customization {
  RewardDataRaw reward;  // the item as a reward: in this form it is bought and shown
  std::string name;
  int shards = 0;  // the price in shards; below 1: the item isn't sold
  bool isUnlocked = false, isSelected = false;
  bool canPurchase() const { return !isUnlocked && shards > 0; }
};

class CustomizationBoxGui : public GUIElement {
 public:
  void show(const Customization& item, Color rarity, bool isFocused, std::function<void()> pressed) {
    m_Pressed = std::move(pressed);
    get<Image>()->setEdgeColor(rarity.withAlpha(isFocused ? 1 : item.isUnlocked ? 0.75f : 0.45f));
    m_Reward->show(item.reward);
    m_Reward->get<Group>()->setAlpha(item.isUnlocked ? 1 : 0.65f);
    m_Name->setText(item.name);
    m_Worn->setActive(item.isSelected);
    m_Lock->setActive(!item.isUnlocked);
    m_Chosen->setActive(isFocused);
  }
  void press() { m_Pressed(); }
  FIELDS(m_Reward, m_Name, m_Worn, m_Lock, m_Chosen)

 private:
  std::function<void()> m_Pressed;
  Ref<RewardGui> m_Reward;
  Ref<Label> m_Name;
  Ref<Object> m_Worn, m_Lock, m_Chosen;
};
COMPONENT(CustomizationBoxGui)
OPERATION(CustomizationBoxGui, press)

class CustomizeScreen : public GUIScreen {
 public:
  using Category = Meta::CustomizationsManager::Category;
  NEEDS(m_LegendsManager, m_Looks, m_PlayerManager)
  void ShowFor(const Events::OpenCustomize& wanted) {
    m_Hero = wanted.hero;
    m_Category = Category::Skins;
    m_Focused = NONE;
    ShowScreen();
  }

  void Initialize() override {
    if (!m_Hero) m_Hero = m_LegendsManager->selected;
    m_Title->setText(translated("ID_CustomizeX", m_Hero->name()));
    m_Shards->setText("<icon=Shards> " +
                      NumberFormatting::Format(m_PlayerManager->data.wallet.Get(Meta::Wallet::Currency::Shards)));
    m_Items = m_Category == Category::Skins ? skins() : cosmetics();
    if (m_Focused == NONE || m_Focused >= int(m_Items.size())) m_Focused = worn();
    for (int i = 0; i < int(m_Categories.size()); i++) {
      m_Categories[size_t(i)]->get<Label>()->setColor(*paletteColor(i == int(m_Category) ? "friend" : "dim"));
      m_Categories[size_t(i)]->find("Chosen")->setActive(i == int(m_Category));
    }
    m_Boxes->show(int(m_Items.size()), [this](int i, Object& object) {
      const Customization& item = m_Items[size_t(i)];
      const auto look = RewardLook::of(item.reward, *m_LegendsManager);
      object.get<CustomizationBoxGui>()->show(item, look ? look->color : *paletteColor("line"), i == m_Focused,
                                              [this, i] { focus(i); });
    });
    showFocused();
  }
  void ConnectEvents() override { refreshOn<Meta::LegendsManager, Meta::LegendsManager::LegendOrSkinChanged>(); }
  void OnBack() override { m_EventAggregator->Publish(Events::OpenHeroDetails{m_Hero}); }

  void choose(int category) {
    const Category former = std::exchange(m_Category, Category(category));
    m_Focused = NONE;
    Initialize();
    m_Boxes->scrollTo(0);
    if (former == m_Category) return;
    m_View->setAlpha(0);
    fadeTo(*m_View, 1, 0.2f);
  }
  void select() {
    const Customization& item = m_Items[size_t(m_Focused)];
    if (m_Category == Category::Skins) m_LegendsManager->SetSkinVariant(*m_Hero, item.reward.amount);
    else m_Looks->Select(m_Category, item.reward.param, *m_Hero);
    m_Model->cheer();
  }
  void buy() {
    const RewardDataRaw& reward = m_Items[size_t(m_Focused)].reward;
    auto confirm = [self = Ref(this), reward] {
      if (self) (void)self->buyAsync(reward);
    };
    m_EventAggregator->Publish(Events::OpenPurchase{reward, m_Buy->cost(), confirm});
  }
  FIELDS(m_Title, m_Shards, m_Categories, m_Model, m_Thing, m_Name, m_Rarity, m_Select, m_Selected, m_Buy, m_Locked,
         m_View, m_Boxes)

 private:
  static constexpr int NONE = -1;

  std::vector<Customization> skins() const {
    std::vector<Customization> all;
    for (const Meta::HeroSkin& skin : m_Hero->allSkins()) {
      const int variant = skin.skinVariant;
      const bool isOwned = m_Hero->isFound() && m_Hero->IsSkinOwned(variant);
      if (!isOwned && m_Hero->IsHidden(variant)) continue;
      all.push_back({{RewardType::HeroSkin, variant, 0, 0, m_Hero->definitionName()},
                     translated("ID_HeroSkin" + m_Hero->definitionName() + std::to_string(variant)),
                     variant > 0 && m_Hero->isFound() ? m_Hero->GetSkinCost(variant) : 0,
                     isOwned,
                     isOwned && m_Hero->selectedVariantIndex() == variant});
    }
    return all;
  }
  std::vector<Customization> cosmetics() const {
    const bool areTrails = m_Category == Category::Trails;
    const std::string& worn = areTrails ? m_Hero->trailId() : m_Hero->dropPadId();
    const std::string& selected = worn.empty() ? m_Looks->GetDefault(m_Category).id : worn;
    std::vector<Customization> all;
    for (const Meta::Cosmetic& item : m_Looks->all(m_Category))
      if (item.canShow())
        all.push_back({{areTrails ? RewardType::Trail : RewardType::DropPod, 1, 0, 0, item.id},
                       translated((areTrails ? "ID_Trail_" : "ID_DropPod_") + item.id),
                       item.shards,
                       item.isUnlocked,
                       item.id == selected});
    return all;
  }
  int worn() const {
    auto found = std::find_if(m_Items.begin(), m_Items.end(), [](auto& item) { return item.isSelected; });
    return found == m_Items.end() ? 0 : int(found - m_Items.begin());
  }

  void focus(int item) {
    m_Focused = item;
    m_Model->cheer(0, false);
    m_Boxes->refresh();
    showFocused();
  }
  void showFocused() {
    const Customization& item = m_Items[size_t(m_Focused)];
    const bool isSkin = m_Category == Category::Skins;
    m_Model->object().setActive(isSkin);
    m_Thing->object().setActive(!isSkin);
    const auto look = RewardLook::of(item.reward, *m_LegendsManager);
    if (isSkin) {
      HeroLook hero = HeroLook::of(*m_Hero);
      hero.skin = m_Hero->GetSkinNameForVariant(item.reward.amount);
      if (look) hero.color = look->color;
      m_Model->show(hero);
    }
    if (m_Category == Category::Trails) m_Thing->showTrail(item.reward.param, m_Hero->skinName());
    else if (!isSkin && look) m_Thing->showThing(look->mesh);
    m_Name->setText(item.name);
    m_Rarity->setText(look ? look->kind : "");
    m_Rarity->object().setActive(look && !look->kind.empty());
    if (look) m_Rarity->get<Image>()->setColor(look->color);
    if (look) m_Thing->setRingColor(look->color);
    m_Selected->setActive(item.isSelected);
    const bool canWear = item.isUnlocked && m_Hero->isFound();
    m_Select->setActive(canWear && !item.isSelected);
    m_Buy->object().setActive(item.canPurchase());
    m_Buy->show({Server::Currency::Shards, item.shards});
    m_Locked->setActive(!canWear && !item.isSelected && !item.canPurchase());
  }

  Task<> buyAsync(RewardDataRaw reward) {
    auto wait = Wait();
    bool isBought = false;
    if (reward.type == RewardType::HeroSkin) isBought = co_await m_Hero->PurchaseSkinAsync(reward.amount);
    else isBought = co_await m_Looks->Purchase(m_Category, reward.param);
    Initialize();
    if (isBought) m_EventAggregator->Publish(Events::RewardsGranted{{reward}, ""});
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::CustomizationsManager> m_Looks;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::PlayerLegend> m_Hero;
  Category m_Category = Category::Skins;
  int m_Focused = NONE;  // the item that is shown large, by its place in m_Items
  std::vector<Customization> m_Items;
  Ref<Label> m_Title, m_Shards, m_Name, m_Rarity;
  std::vector<Ref<Object>> m_Categories;
  Ref<HeroImage> m_Model;
  Ref<LookImage> m_Thing;
  Ref<Object> m_Select, m_Selected, m_Locked;
  Ref<PriceButtonGui> m_Buy;
  Ref<Group> m_View;
  Ref<RowList> m_Boxes;
};
COMPONENT(CustomizeScreen)
OPERATION(CustomizeScreen, choose)
OPERATION(CustomizeScreen, select)
OPERATION(CustomizeScreen, buy)
OPENED_BY(CustomizeScreen, Events::OpenCustomize)

}  // namespace QV::Gui
