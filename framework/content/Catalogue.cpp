/*
 * Makes an empty table from the name of its class, as ConfigurationsModule needs when it knows a
 * class only as text. makeTable looks the name up in a fixed map from names to functions, each of
 * which makes one class. A new table class can be made by name only after it is listed here and
 * its header is included.
 */
#include "framework/content/Catalogue.h"

#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/NpcTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "framework/content/tables/WeaponTables.h"

// Gives the makers of all classes the same signature, so that their addresses fit into one map;
// make_unique itself returns a pointer to T and wouldn't fit.
template <class T> static std::unique_ptr<ConfigurationBase> make() { return std::make_unique<T>(); }

std::unique_ptr<ConfigurationBase> makeTable(std::string_view className) {
// TABLE(Bots) becomes an entry with the text "Bots" and the function that makes a Bots, so name
// and class can't drift apart. The key is a literal, so the string_view to it stays valid for the
// whole run.
#define TABLE(Name) {#Name, make<Name>},
  static const std::map<std::string_view, std::unique_ptr<ConfigurationBase> (*)()> CLASSES = {
      TABLE(Bots) TABLE(BotGroups) TABLE(BotWinstreakSettings) TABLE(BotCustomizations) TABLE(ClanConstants) TABLE(
          ClanLevels) TABLE(ClanWarSettings) TABLE(EmblemBG) TABLE(EmblemIco) TABLE(ClanShop) TABLE(GameplayConstants)
          TABLE(VehicleConstants) TABLE(MatchmakingConstants) TABLE(MessagesConfig) TABLE(GeneralNumbers)
              TABLE(DecimalNumbers) TABLE(StringConstants) TABLE(Skins) TABLE(Trails) TABLE(DropPads) TABLE(Icons)
                  TABLE(Titles) TABLE(ScrappedCosmetics) TABLE(Flags) TABLE(waBase) TABLE(waDefinition) TABLE(waSkills)
                      TABLE(waMergings) TABLE(waSlotLevels) TABLE(Heroes) TABLE(HeroLevels) TABLE(HeroBigBob) TABLE(
                          HeroAkira) TABLE(HeroDolph) TABLE(HeroLily) TABLE(HeroFitz) TABLE(HeroSarah) TABLE(HeroMurphy)
                          TABLE(HeroGoro) TABLE(HeroJackO) TABLE(HeroTommy) TABLE(HeroDutch) TABLE(HeroSmoke)
                              TABLE(HeroLockheart) TABLE(HeroAres) TABLE(HeroJenn) TABLE(HeroMaverick) TABLE(HeroRiko)
                                  TABLE(HeroZoe) TABLE(HeroLeon) TABLE(HeroBreach) TABLE(HeroApex) TABLE(GameModes)
                                      TABLE(BattleModifiers) TABLE(Boosters) TABLE(BoosterRarityConstants)
                                          TABLE(GrenadeMercenary) TABLE(MortarMercenary) TABLE(ShootingMercenary)
                                              TABLE(Zombies) TABLE(AmbushZombies) TABLE(PlayerLevels)
                                                  TABLE(LevelSettings) TABLE(TrophyRoad) TABLE(ModeSlots)
                                                      TABLE(ItemSpawns) TABLE(ScavengeSpawnChances) TABLE(OfferPacks)
                                                          TABLE(SingleOffer) TABLE(CrateShop) TABLE(CurrencyShop)
                                                              TABLE(CrateConfig) TABLE(CapsuleConfig) TABLE(FTUECrates)
                                                                  TABLE(WeaponsDefinition) TABLE(WeaponLevels)
                                                                      TABLE(WeaponUpgrades)};
  // The match is exact: Bots gives a table, while bots gives null.
  auto found = CLASSES.find(className);
  return found == CLASSES.end() ? nullptr : found->second();
}
