/*
 * Walks the tables, the presets and the server's documents, looks up what they name, and gathers a
 * sentence for each thing that is absent. checkLooks makes a Checker for one call of run(), whose
 * steps hand names to small lookups such as text, mesh, picture and the overloads of look. These
 * add to m_Mistakes, a set, so a mistake found twice is reported once and the result is sorted.
 * Meanwhile a log listener adds messages of levels other than Log.
 */
#include "game/looks/LooksCheck.h"

#include <filesystem>
#include <set>

#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Recipes.h"
#include "engine/pictures/Sprite.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ShopTables.h"
#include "framework/pictures/LinkedPictures.h"
#include "framework/pictures/MenuPictures.h"
#include "framework/presets/GamePresets.h"
#include "framework/presets/ScavengeHuntTheme.h"
#include "framework/texts/Languages.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/player/Wallet.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/LegendBase.h"
#include "game/looks/PlayerIconPreset.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/enums/WeaponTypes.h"
#include "tools/json/json.h"

namespace QV::Gui {
namespace {
using namespace DataPresets;
using Meta::HeroClass;
using Meta::Rarity;
using Names = std::vector<std::string>;

// `count` is the end of the range, not the number of names: namesOf<BattleEffect>(1) starts after
// value 0 and still stops at the last member. The enum's values must follow one another without
// gaps.
template <class E> Names namesOf(int first = 0, int count = memberCount<E>()) {
  Names names;
  for (int i = first; i < count; i++) names.emplace_back(nameOf(E(i)));
  return names;
}
Names numbers(int count) {
  Names names;
  for (int i = 0; i < count; i++) names.push_back(std::to_string(i));
  return names;
}

class Checker {
 public:
  // If English can't be loaded, the texts are empty and the ids looked up are reported as lacking,
  // instead of the check breaking off.
  explicit Checker(ConfigurationsModule& tables)
      : m_Tables(tables),
        m_Texts(Corvane::Core::LanguagesDefinitions::Language{.textFile = "English"}.loadTexts().value_or(
            Corvane::Core::Texts())) {}

  Names run() {
    // The listener is added before the first step so that it hears them all, and removed at the
    // end because it holds `this`.
    const int listener =
        engine::addLogListener([this](std::string_view text, std::string_view, engine::LogLevel level) {
          if (level != engine::LogLevel::Log) m_Mistakes.emplace(text);
        });
    rarities();
    presets();
    cosmetics();
    weapons();
    // With exceptions off, a text that isn't valid JSON gives a discarded value, which document()
    // passes over at once. The same goes for the files below that can't be read, as they count as
    // empty texts.
    for (const OfferPacksRow& row : m_Tables.need<OfferPacks>().rows)
      document(nlohmann::json::parse(row.ExtraGuiData.text, nullptr, false), "OfferPacks.json: " + row.OfferId);
    for (const GameModesRow& row : m_Tables.need<GameModes>().rows)
      document(nlohmann::json::parse(row.HowToPlayData.text, nullptr, false), "GameModes.json: " + row.Name);
    for (const TitlesRow& row : m_Tables.need<Titles>().rows)
      document(nlohmann::json::parse(row.GuiData.text, nullptr, false), "Titles.json: " + std::to_string(row.TitleID));
    for (const char* file : {"live/Season", "live/Events", "live/Offers", "Definitions/Npcs"}) {
      const std::string name = engine::Content::folder(file) + ".json";
      document(nlohmann::json::parse(engine::Content::read(name).value_or(""), nullptr, false), name);
    }
    engine::removeLogListener(listener);
    return {m_Mistakes.begin(), m_Mistakes.end()};
  }

 private:
  void rarities() {
    // A rarity is a position in the enum, so it must lie from 0 to one below the number of
    // members.
    const auto check = [this](const std::string& whose, int32_t rarity) {
      if (rarity < 0 || rarity >= memberCount<Rarity>())
        m_Mistakes.insert(whose + ": there is no rarity " + std::to_string(rarity));
    };
    for (const HeroesRow& row : m_Tables.need<Heroes>().rows) {
      check(row.Id, row.Rarity);
      text(row.Id, "ID_HeroNote_" + row.Id);
      text("Heroes.json: " + row.Id + ", Class", "ID_Class_" + row.Class);
    }
    for (const BoostersRow& row : m_Tables.need<Boosters>().rows) check(row.BoosterId, row.Rarity);
    for (const TrailsRow& row : m_Tables.need<Trails>().rows) check(row.Id, row.Rarity);
    for (const DropPadsRow& row : m_Tables.need<DropPads>().rows) check(row.Id, row.Rarity);
  }

  // The names taken from enums and tables grow with them; the three written out for
  // CustomizationCategoryPreset must be kept in step with Category by hand.
  void presets() {
    check<RarityPreset>(namesOf<Rarity>());
    check<RankPreset>(namesOf<RankGroup>());
    check<HeroClassPreset>(namesOf<HeroClass>());
    check<GadgetPreset>(namesOf<GadgetType>(0, GADGET_TYPES));
    check<GameModifierPreset>(namesOf<BattleEffect>(1));
    check<UpgradePreset>(namesOf<WeaponUpgrade>());
    check<SpecialKillPreset>(namesOf<SpecialKills>());
    check<SpecialKillPreset>(namesOf<PlayerSpecialKill>());
    check<GearTypePreset>(namesOf<WeaponAttachmentSlot>());
    check<GearQualityPreset>(numbers(int(GEAR_QUALITIES)));
    check<CustomizationCategoryPreset>({"Skins", "Trails", "DropPods"});
    check<CratePreset>(crates());
    check<PlayerIconPreset>(icons());
    Names currencies, maps;
    for (int i = 0; i < int(Server::Currency::EnumerateLimit); i++)
      currencies.emplace_back(Meta::Wallet::nameOf(Server::Currency(i)));
    check<CurrencyPreset>(currencies);
    for (const std::string& file : engine::Content::all("maps", ".map")) {
      // Variants stay in `maps` with their #, so MapInfo is asked for Map#2 itself; only the test
      // for a scene leaves them out.
      const std::string& map = maps.emplace_back(std::filesystem::path(file).stem());
      const bool isVariant = map.find('#') != map.npos;  // a variant, such as Map#2, uses the scene of Map
      if (!isVariant && !engine::Content::find(map, ".scene"))
        m_Mistakes.insert("maps/" + map + ".map: there is no " + map + ".scene beside it");
    }
    check<MapInfo>(maps);
    for (const GameModesRow& row : m_Tables.need<GameModes>().rows) {
      const std::string place = "GameModes.json: " + row.Name;
      picture(place, "GameModes/" + row.TextureName);
      look(place, row.TextureName);  // the icon on the mode's button at home
      text(place, row.NameLoc + "Smp");
      if (!row.GuiColor.empty()) color(place, "#" + row.GuiColor);
    }
    for (const BattleModifiersRow& row : m_Tables.need<BattleModifiers>().rows)
      if (!row.Color.empty()) color("BattleModifiers.json: " + row.ModifierId, row.Color);
  }

  Names crates() const {  // crates of the shop, a new player's first crate, and the stand-in for unknown crates
    Names all{"crate-first", "unimplemented-crate"};
    for (const CrateShopRow& row : m_Tables.need<CrateShop>().rows) all.push_back(row.Crate);
    return all;
  }

  Names icons() const {  // icons of players that show no hero's picture
    Names all;
    const auto& heroes = m_Tables.need<Heroes>().rows;
    // An icon is left out if some hero has the same picture number: with heroes' icons 3 and 5,
    // pictures 5 and 8 leave 8 for PlayerIconPreset.
    for (const IconsRow& row : m_Tables.need<Icons>().rows)
      if (const int picture = PlayerIconPreset::pictureOf(row.IconID);
          std::ranges::find(heroes, picture, &HeroesRow::Icon) == heroes.end())
        all.push_back(std::to_string(picture));
    return all;
  }

  void cosmetics() {
    for (const SkinsRow& row : m_Tables.need<Skins>().rows) {
      std::string id = row.skin;
      // Texts drop the first point, while meshes keep it unless the skin is number 0: Anvil.2
      // needs ID_HeroSkinAnvil2 and mesh Anvil.2, but Anvil.0 needs ID_HeroSkinAnvil0 and mesh
      // Anvil.
      if (size_t point = id.find('.'); point != id.npos) id.erase(point, 1);
      text(row.skin, "ID_HeroSkin" + id);
      mesh(row.skin, row.skin.ends_with(".0") ? row.skin.substr(0, row.skin.size() - 2) : row.skin);
    }
    for (const DropPadsRow& row : m_Tables.need<DropPads>().rows) {
      text(row.Id, "ID_DropPod_" + row.Id);
      mesh(row.Id, row.Id);
    }
    for (const TrailsRow& row : m_Tables.need<Trails>().rows) {
      text(row.Id, "ID_Trail_" + row.Id);
      made(row.Id, "Trail_" + row.Id);
      look(row.Id, "trail-" + row.Id);
    }
    for (const EmblemPartRow& row : m_Tables.need<EmblemBG>().rows)
      look("EmblemBG.json", "clan-frame-" + std::to_string(row.ID));
    for (const EmblemPartRow& row : m_Tables.need<EmblemIco>().rows)
      look("EmblemIco.json", "clan-icon-" + std::to_string(row.ID));
    for (const TitlesRow& row : m_Tables.need<Titles>().rows)
      if (row.TitleID != 0) text("Titles", "ID_PlayerTitle" + std::to_string(row.TitleID));
  }

  void weapons() {  // checks the weapons that players can have
    // A set, as heroes may share weapons. The keys of PremiumWeapons are weapons and its values
    // prices; a text that is no JSON object adds none.
    std::set<std::string> all;
    for (const HeroesRow& row : m_Tables.need<Heroes>().rows) {
      all.insert(row.StartWeapon);
      all.insert(row.OfferWeapons.begin(), row.OfferWeapons.end());
      const auto prices = nlohmann::json::parse(row.PremiumWeapons.text, nullptr, false);
      if (prices.is_object())
        for (const auto& [weapon, price] : prices.items()) all.insert(weapon);
    }
    for (const std::string& weapon : all) {
      // Anvil-3 gives Anvil. Without a dash, find gives npos and substr keeps the whole name.
      const std::string look = weapon.substr(0, weapon.find('-'));  // all tiers of a weapon have the same look
      text(weapon, "ID_Weapon_" + look);
      text(weapon, "ID_Weapon_" + look + "_Desc");
      mesh(weapon, look);
    }
  }

  // Checks what the server sends, and other documents. Their keys are those of SeasonManager.h, EventRecords.cpp,
  // CalendarRecords.cpp, HowToPlayData.h, Npcs.json and so on.
  void document(const nlohmann::json& part, const std::string& place) {
    // Ends the recursion: strings, numbers, null and discarded values have no parts to look at.
    if (!part.is_structured()) return;
    for (const auto& [key, value] : part.items()) {
      // The path grows with the depth, and an array's elements have their index as key:
      // Season.json: shop/0/bg. A value that is no string counts as an empty name, which picture()
      // isn't asked for.
      const std::string own = place + (place.ends_with(".json") ? ": " : "/") + key,
                        name = value.is_string() ? value.get<std::string>() : "";
      static const std::set<std::string> PICTURES{"bg", "image", "img", "ico", "background", "specialIconTexture"};
      if (PICTURES.contains(key) && !name.empty() && !Corvane::Core::isLink(name)) picture(own, name);
      if (key == "mainBg" || key == "loading") made(own, name);
      if (key == "texture") look(own, name);
      if (key == "skinName" || key == "skinname") mesh(own, name);
      if (key == "theme") check<ScavengeHuntTheme>({name});
      if (key == "rd") rival(own, name);
      const bool isColor = name.starts_with('#') && key != "param";  // "#2" as a param is gear of that quality
      // Elements of gradientColors have just an index as key, so they are known by their place,
      // and are read as colours even without a #.
      if (isColor || (place.ends_with("/gradientColors") && value.is_string())) color(own, name);
      document(value, own);
    }
  }

  void rival(const std::string& whose, const std::string& kind) {  // `kind`: such as "Zombie-Red" or "Mercenary-Sniper"
    const size_t dash = kind.find('-');
    if (dash == kind.npos) return;
    const bool isZombie = kind.starts_with("Zombie-");
    // Zombie-Red needs text ID_Red and mesh Zombie_Red; Mercenary-Sniper needs
    // ID_NPC_MERCENARY_Sniper and Merc_Sniper.
    text(whose, (isZombie ? "ID_" : "ID_NPC_MERCENARY_") + kind.substr(dash + 1));
    mesh(whose, (isZombie ? "Zombie_" : "Merc_") + kind.substr(dash + 1));
  }

  // Gets the preset of each name and hands its fields to the `look` overload for their type. The
  // fold runs from left to right, so i++ pairs each value with its name, provided that fieldNames
  // lists them in the same order. A preset with a field of a new type needs an overload that takes
  // it.
  template <class T> void check(const Names& names) {
    const auto fieldNames = engine::recordType<T>().fieldNames();
    for (const std::string& name : names)
      preset<T>(name).withFields([&, i = size_t()](const auto&... fields) mutable {
        (look(std::string(T::KIND) + " " + name + "." + std::string(fieldNames[i++]), fields), ...);
      });
  }
  void look(const std::string& whose, Color color) {
    if (color == MISSING) m_Mistakes.insert(whose + " has no colour");
  }
  // Tells by its form what a name stands for, in this order: <icon=coin> loses its first six signs
  // and its last one and comes back here as coin; ID_ begins a text; a slash means a picture; the
  // rest must be a sprite or a mesh. An empty name is a mistake except in the one field that may
  // be empty.
  void look(const std::string& whose, const std::string& named) {
    if (named.empty()) {
      const bool mayBe = whose.ends_with(".notEnoughCurrencyTipLocalizationId");
      if (!mayBe) m_Mistakes.insert(whose + " is empty");
    } else if (constexpr std::string_view ICON = "<icon="; named.starts_with(ICON))
      look(whose, named.substr(ICON.size(), named.size() - ICON.size() - 1));
    else if (named.starts_with("ID_")) text(whose, named);
    else if (named.find('/') != named.npos) picture(whose, named);
    else if (!engine::Sprite::find(named) && !engine::Recipes::find(".meshes", named))
      m_Mistakes.insert(whose + ": there is no sprite or mesh " + named);
  }
  // The colour that is read isn't used; what counts is whether reading throws, and the error's
  // words become the mistake.
  void color(const std::string& whose, const std::string& text) {
    Color color;
    try {
      read(engine::Value{engine::Value::Kind::Word, text, {}, {}}, color);
    } catch (const std::runtime_error& error) {
      m_Mistakes.insert(whose + ": " + error.what());
    }
  }
  // Fields of these types name nothing to look up, but check() needs an overload for them to
  // compile.
  void look(const std::string&, float) {}
  void look(const std::string&, CrateAnimation) {}
  void text(const std::string& whose, const std::string& id) {
    if (!m_Texts.contains(id)) m_Mistakes.insert(whose + ": English.txt has no " + id);
  }
  void mesh(const std::string& whose, const std::string& name) {
    if (!engine::Recipes::find(".meshes", name)) m_Mistakes.insert(whose + ": there is no mesh " + name);
  }
  void picture(const std::string& whose, const std::string& name) {
    if (!Corvane::Core::hasMenuPicture(name)) m_Mistakes.insert(whose + ": there is no picture " + name);
  }
  void made(const std::string& whose, const std::string& name) {
    if (!engine::Content::find(name, ".template")) m_Mistakes.insert(whose + ": there is no template " + name);
  }

  ConfigurationsModule& m_Tables;
  Corvane::Core::Texts m_Texts;
  std::set<std::string> m_Mistakes;
};

}  // namespace

std::vector<std::string> checkLooks(ConfigurationsModule& tables) { return Checker(tables).run(); }

}  // namespace QV::Gui
