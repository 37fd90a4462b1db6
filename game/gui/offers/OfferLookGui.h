#pragma once
#include "framework/gui/ColoredParticles.h"
#include "framework/pictures/RemoteImage.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/HeroBustGui.h"
#include "game/gui/widgets/HeroSigns.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/RewardStrips.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// A special offer, as a card of the shop and as a dialog: one large thing or hero, and what comes with it. The template
// says where they stand.
class OfferLookGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_Offers, m_PlayerManager)
  void show(const Meta::SpecialOfferClient& offer);
  std::string fullId() const { return m_Offer ? m_Offer->fullId() : ""; }
  void look();  // called when a card is pressed: opens the offer's dialog
  void buy() { (void)buyPart(0); }
  Task<> buyPart(int index);
  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_IsDialog, m_Ground, m_NoAds, m_Single, m_Light, m_Hero, m_Thing, m_Kind, m_Name, m_Description, m_Amount,
         m_Rewards, m_Price, m_Mega, m_MegaName, m_MegaText, m_Parts, m_Value, m_Left, m_OneTime, m_Rank, m_Skin,
         m_SkinKind, m_SkinName, m_Skills, m_Active, m_Passive, m_Weapon, m_Stats, m_Battle, m_BattleUpgrades, m_Bearer,
         m_ForAds, m_OfAds, m_Closer, m_Sparks, m_Words)

 private:
  void showSingle();
  void move();
  std::string instead(const Server::RewardDataRaw& promised, const Server::RewardDataRaw& comes) const;
  void showSkin(const RewardLook& look, bool isHisFirst);
  void showSkills(const Meta::PlayerLegend* hero);
  void showStats(const Server::RewardDataRaw& weapon);

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::optional<Meta::SpecialOfferClient> m_Offer;
  bool m_IsDialog = false;       // a dialog sells the offer; a card only opens that dialog
  Ref<RemoteImage> m_Ground;     // the offer's own picture; few have one
  Ref<Object> m_NoAds;           // says that the offer also ends advertisements after battles
  Ref<Object> m_Single, m_Mega;  // one thing, or several that are sold one by one
  Ref<Image> m_Light;            // behind a hero, in the colour of his rarity
  Ref<HeroImage> m_Hero;
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Kind, m_Name, m_Description, m_Amount, m_MegaName;
  OptionalRef<Label> m_MegaText;  // only where there is room for it
  Ref<Tiles> m_Rewards, m_Parts;
  Ref<PriceButtonGui> m_Price;
  Ref<ShopValueHexaPartGui> m_Value;
  std::vector<Ref<TimeUpdater>> m_Left;  // time left: one label in m_Single, one in m_Mega
  std::vector<Ref<Object>> m_OneTime;    // say that the offer comes only once: one in m_Single, one in m_Mega
  Ref<RankGui> m_Rank;                   // the rank for which the player gets the offer
  Ref<Object> m_Skin;                    // names the skin that a hero wears, if it isn't his first
  Ref<Label> m_SkinKind, m_SkinName;
  OptionalRef<Object> m_Skills;  // of a hero who is new; only where there is room for them
  OptionalRef<HeroAbilityGui> m_Active, m_Passive;
  OptionalRef<HeroWeaponGui> m_Weapon;
  Ref<Tiles> m_Stats;                   // of a weapon that comes alone
  OptionalRef<Object> m_Battle;         // how far that weapon can grow in a battle; only where there is room for it
  OptionalRef<Tiles> m_BattleUpgrades;  // in m_Battle
  OptionalRef<HeroBustGui> m_Bearer;    // the hero whose weapon it is
  OptionalRef<Object> m_Words;          // move up to make room for a weapon's stats
  OptionalRef<Object> m_ForAds;         // shown in place of the thing, if the offer ends all advertisements
  // The rewards that the player gets without watching advertisements once he has bought the offer.
  OptionalRef<ScrollingRewardsGui> m_OfAds;
  OptionalRef<ColoredParticles> m_Sparks;  // rise behind a hero
  Tween m_Hovering;                        // of a heap of money
  Vector2 m_ThingAt;
  OptionalRef<Object> m_Closer;  // a touch here tells more of the thing or hero
};

// One of several things that are sold one by one. It stays at its place after it was bought.
class BatchOfferRecordGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_PlayerManager)
  void show(const Meta::SpecialOfferClient& offer, int index, std::function<void()> pressed);
  void press() { m_Pressed(); }
  FIELDS(m_IsNarrow, m_Things, m_Price, m_Yours, m_Value)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::function<void()> m_Pressed;
  bool m_IsNarrow = true;  // its things lie one below the other
  Ref<Tiles> m_Things;
  Ref<PriceButtonGui> m_Price;
  Ref<Object> m_Yours;
  Ref<ShopValueHexaPartGui> m_Value;
};

}  // namespace QV::Gui
