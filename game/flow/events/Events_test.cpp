/*
 * Tests the events' texts and the order of a team's lines. Most cases build a record by hand and
 * compare its strings; the announcements go through a real event bus, and the mercenary case reads
 * the game's own tables from content/, so it depends on the working directory and on that data.
 */
#include <doctest/doctest.h>

#include "game/flow/events/Announcements.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/events/MatchEvents.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/builders/NpcsAssetCreator.h"

using namespace QV::Events;

TEST_CASE("whoever listens to announcements hears each of them") {
  Corvane::Core::EventAggregator bus;
  std::string heard;
  // Listeners subscribe to the base event, yet concrete events are published: this checks that
  // they arrive. The horde gives a picture and a sound, the change of teams only a picture.
  auto pictures = bus.GetEvent<InGameAnimationEvent>().Subscribe(
      [&](const InGameAnimationEvent& event) { heard += event.TextureName().substr(35) + " "; });
  auto sounds = bus.GetEvent<InGameSoundEvent>().Subscribe(
      [&](const InGameSoundEvent& event) { heard += event.showSoundName() + " "; });
  bus.Publish(ZombieHordeSoonEvent());
  bus.Publish(LivingTeamsChange(3));
  CHECK(heard == "event-zombie ZombieAmbushSoon event-playersleft ");
}

TEST_CASE("items and crates have the names that analytics know") {
  ItemTakeEvent taken{};
  CHECK(taken.GetTypeName() == "unknown");
  CHECK(taken.GetItemName() == "error");
  taken.itemData.data.gadgetType() = GadgetType::Grenade;
  CHECK(taken.GetItemName() == "Grenade");
  // 63 and 64 lie on either side of USED_AT_ONCE, from which a gadget goes by its own name.
  for (auto [quality, type] : {std::pair{63, "gadget"}, {64, "Grenade"}}) {
    taken.itemData.quality = int8_t(quality);
    CHECK(taken.GetTypeName() == type);
  }
  // The slot -5 outweighs openedItself, which is true here.
  CHECK(CrateOpenedEvent(EntityTypes::SmallCrate, -5, true, {}, 0, {}).openType == "DamageArea");
  CHECK(CrateOpenedEvent(EntityTypes::Barrel, 1, false, {}, 0, {}).eventType == "crate_unknown_type");
}

TEST_CASE("a mercenary's grenade is told by his level") {
  ConfigurationsModule tables("content/Configurations");
  WeaponCatalogue weapons(tables, "content/Definitions");
  NpcsAssetCreator npcs(tables, weapons, "content/Definitions", GameModeSetting::Survival());
  KilledByGadget grenade;
  grenade.player = -10;  // the number that stands for mercenaries
  std::string told;
  for (size_t i = 0; i < npcs.mercenaries.size(); i++) {
    grenade.sourceType = int8_t(i);
    if (npcs.mercenaries[i].name.starts_with("Grenadier")) told += grenade.SourceToAnaliticName(&npcs) + " ";
  }
  // Follows the order of the mercenaries' table, where the grenadier of level 2 stands before that
  // of level 1.
  CHECK(told == "Grenade-2 Grenade-1 ");
}

TEST_CASE("the best of a team comes first, and of equal ones the lower slot") {
  TeamEndDataBase team;
  for (auto [slot, kills, assists] : {std::tuple{3, 2, 0}, {1, 2, 0}, {2, 1, 5}, {0, 2, 1}}) {
    EndGamePlayerKillAssist& line = team.players.emplace_back();
    line.playerNum = slot;
    line.kills = kills;
    line.assists = assists;
    line.isLocal = slot == 3;
  }
  team.CountAndSort();
  std::string order;
  for (auto& line : team.players) order += std::to_string(line.playerNum);
  // Slot 0 leads by its assist, 1 and 3 tie and go by slot, and 2 is last, since five assists
  // don't make up for a kill.
  CHECK(order == "0132");
  CHECK(team.localPlayerIndex == 2);
  CHECK(team.totalKills == 7);
}
