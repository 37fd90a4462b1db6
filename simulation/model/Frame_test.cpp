/*
 * Plays small matches with tiny systems made for the purpose and checks how frames run, copy,
 * serialize and describe themselves. A TestMatch builds the frame from a list of systems, and its
 * context also serves the extra frames that get copies or restored snapshots. The systems report
 * through EventHit and signals, so a test reads what happened from the raised events, the logged
 * errors and the state. Most comparisons rest on bytes: two frames count as alike when they
 * serialize alike, before and after another update.
 */
#include "simulation/model/Frame.h"

#include <doctest/doctest.h>

#include "lockstep/navigation/Agents.h"
#include "lockstep/state/Snapshot.h"
#include "lockstep/state/WireForms.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FrameDump.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/Signals.h"
#include "simulation/model/TestMatch.h"

namespace {
struct EventHit {
  static constexpr EventKind KIND{1, EVERY_FRAME, 41};
  EntityRef target;
  uint16_t damage;
  FIELDS(target, damage)
};

// Hurts everybody once a frame, and tells the other systems who died.
class PoisonSystem : public System {
 public:
  void Update(Frame& f) override {
    for (auto [entity, live] : f.each<LiveData>()) {
      f.raise(EventHit{.target = entity, .damage = 1});
      // Only the step from 1 to 0 signals a death. The field is unsigned, so an entity that starts
      // at 0 wraps to 65535 and isn't reported.
      if (--live.hp == 0)
        f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, entity, &live, Vec2{}, Place{}, 0, live.myOwner);
    }
  }
};

class BurialSystem : public System, public ISignalOnPlayerCharacterDie {
 public:
  // Runs inside PoisonSystem's loop, so the entity is destroyed while the components are still
  // being walked.
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData*, Vec2, Place, int, PlayerRef) override {
    f.destroy(entity);
  }
};

class BrokenSystem : public System {
 public:
  void OnDisabled(Frame&) override { throw std::runtime_error("it can't stop"); }
  // An empty player reference has no slot within the array, so the checked index of Slots throws
  // before anything is counted.
  void Update(Frame& f) override { f.Global().playerHolders[PlayerRef()].killed++; }
};

class RollCallSystem : public System, public ISignalOnPlayerDataSet {
 public:
  // Packs two answers into one event: the index is the announced slot, and the version is 1 if the
  // entry of slot 0 can already be read.
  void OnPlayerDataSet(Frame& f, PlayerRef player) override {
    f.raise(EventHit{.target = {player.slot(), f.GetPlayerData(0) != nullptr}});
  }
};
}  // namespace

TEST_CASE("systems run in order, call each other by signals and can be switched off in the state") {
  TestMatch match;
  Frame& frame = match.start<PoisonSystem, BurialSystem>();
  Frame copy(match.context);
  EntityRef weak = frame.create(), strong = frame.create();
  frame.add<LiveData>(weak).hp = 1;
  frame.add<LiveData>(strong).hp = 9;
  // The copy is taken before the update, so in it the weak one still has its 1 hp and can die a
  // second time under other conditions.
  copy.Copy(frame);

  frame.Update();
  CHECK_FALSE(frame.exists(weak));
  CHECK(frame.need<LiveData>(strong).hp == 8);
  // Both were hit, the dying one too: its event is raised before its hp is lowered.
  CHECK(match.raised<EventHit>().size() == 2);

  copy.SystemDisable<BurialSystem>();  // from now on, it doesn't hear of the dead
  copy.Update();
  CHECK(copy.exists(weak));
  // Which systems are on is part of the state, so copying the other frame over this one switches
  // the burial on again.
  copy.Copy(frame);
  CHECK(copy.SystemIsEnabledSelf<BurialSystem>());
}

TEST_CASE("a rule that fails is logged and the others go on") {
  TestMatch match;
  Frame& f = match.start<BrokenSystem, PoisonSystem>();
  // With 2 hp, one tick doesn't kill, so no death signal mixes into the counts.
  f.add<LiveData>(f.create()).hp = 2;
  match.tick();
  CHECK(match.errors.size() == 1);
  CHECK(match.raised<EventHit>().size() == 1);

  // OnDisabled throws here. That is logged as the second error, yet the system ends up switched
  // off.
  f.SystemDisable<BrokenSystem>();
  CHECK(match.errors.size() == 2);
  CHECK_FALSE(f.SystemIsEnabledSelf<BrokenSystem>());
  // This system wasn't given to start, so it has no place in the order; the request is logged and
  // doesn't throw.
  f.SystemEnable<BurialSystem>();
  CHECK(match.errors.back().ends_with("' not found, did you forget to add it to SystemSetup.CreateSystems ?"));
}

TEST_CASE("players' entries are all known before the first is announced, and a bad one changes nothing") {
  TestMatch match(6);
  Frame& f = match.start<RollCallSystem>();
  RuntimePlayer entry;
  entry.heroLevel = 7;
  entry.teamId = 200;  // no such team
  std::vector<uint8_t> data = RuntimePlayer::ToByteArray(entry);
  // The sender follows the entry as four bytes, lowest first.
  data.insert(data.end(), {4, 3, 2, 1});

  f.SetPlayerInput(0, {}, 0, data);
  f.SetPlayerInput(5, {}, 0, data);
  // Three bytes are too few for an entry, so slot 3 stays without one and isn't announced.
  f.SetPlayerInput(3, {}, 0, std::vector<uint8_t>{1, 2, 3});
  f.Update();
  auto heard = match.raised<EventHit>();
  REQUIRE(heard.size() == 2);
  CHECK(heard[0].target == EntityRef{0, 1});
  CHECK(heard[1].target == EntityRef{5, 1});
  CHECK(f.GetPlayerData(5)->heroLevel == 7);
  // The unknown team 200 is replaced by NO_TEAM, while the rest of the entry is kept.
  CHECK(f.GetPlayerData(5)->teamId == NO_TEAM);
  CHECK(f.GetPlayerData(3) == nullptr);

  // Bytes that don't make a valid entry leave the earlier one of the slot in place.
  f.SetPlayerInput(5, {}, 0, std::vector<uint8_t>(9, 0xff));
  f.Update();
  CHECK(f.GetPlayerData(5)->heroLevel == 7);

  Frame restored(match.context);
  CHECK(restoreSnapshot(restored, takeSnapshot(f)) == "");
  CHECK(restored.GetPlayerData(5)->heroLevel == 7);
  CHECK(restored.GetPlayerData(3) == nullptr);
  // Writes the players alone, so that their form can be compared without the rest of the frame.
  auto players = [](Frame& frame) { return written([&frame](FrameSerializer& s) { frame.serializePlayers(s); }); };
  std::vector<uint8_t> form = players(f);
  CHECK(players(restored) == form);
  // Slots 0 and 5 have entries and slot 3 has none, which makes the count 2. The rest of the form
  // is cut off, as it depends on the fields of RuntimePlayer.
  form.resize(12);
  // The number of entries, the first entry's slot and its sender: four bytes each.
  CHECK(form == std::vector<uint8_t>{2, 0, 0, 0, 0, 0, 0, 0, 4, 3, 2, 1});
}

TEST_CASE("a frame holds each type, and copies and restored frames go on alike") {
  TestMatch match;
  Frame& f = match.start<PoisonSystem>();
  // Gives each component type an entity of its own, so a new type is covered without a change
  // here.
  for (int type = 1; type < Components::count(); type++)
    Components::type(type).construct(f.entities.add(type, f.create().index));
  f.add<LiveData>(f.create()).hp = 100;
  // Selects the team battle member and puts an element in its list, so that the heap takes part in
  // the comparison too.
  HeapList<uint8_t>& results = f.Global().modeSpecific.teamBattle().results;
  f.list(results).add(1);
  f.commit();

  auto bytes = [](Frame& frame) {
    FrameSerializer s;
    // Lists keep their elements in the frame's heap, so the serializer must know it before it
    // meets one.
    s.heap = &frame.heap;
    frame.Serialize(s);
    return s.take();
  };
  Frame copy(match.context), restored(match.context);
  copy.Copy(f);
  CHECK(bytes(copy) == bytes(f));

  FrameSerializer s = FrameSerializer::reader(bytes(f));
  // The reader needs the heap of the frame that is filled, not of the one that was written.
  s.heap = &restored.heap;
  restored.Serialize(s);
  CHECK_FALSE(s.failed());
  CHECK(bytes(restored) == bytes(f));
  restored.Number = f.Number;  // the number isn't a part of the state
  CHECK(difference(f, restored) == "");
  // Equal bytes now aren't enough: a step from each frame must also lead to the same bytes.
  for (Frame* frame : {&f, &copy, &restored}) frame->Update();
  CHECK(bytes(restored) == bytes(f));
  CHECK(bytes(copy) == bytes(f));
}

TEST_CASE("another device's frame with a value that can't be is refused") {
  TestMatch match;
  Frame& f = match.start<PoisonSystem>();
  const EntityRef entity = f.create();
  auto& mine = f.add<GadgetIngameItem>(entity);
  auto& collider = f.add<Collider2D>(entity);
  auto& finder = f.add<PathFinder>(entity, {.next = 5, .count = 6, .isActive = true});
  auto& bot = f.add<PlayerBot>(entity);
  f.commit();
  // The first case is sound and sits at the limits: layer 31, and next 5 with a count of 6. The
  // others each hold one bad value: gadget 200, layer 32, next 6, or 7 used path points.
  const struct {
    GadgetType gadget;
    uint8_t layer;
    int next, usedPathPoints;
    bool isRead;
  } CASES[] = {{GadgetType::Mine, 31, 5, 0, true},
               {GadgetType(200), 31, 5, 0, false},
               {GadgetType::Mine, 32, 5, 0, false},
               {GadgetType::Mine, 31, 6, 0, false},
               {GadgetType::Mine, 31, 0, 7, false}};
  for (const auto& [gadget, layer, next, usedPathPoints, isRead] : CASES) {
    mine.gadgetType = gadget;
    collider.layer = layer;
    finder.next = next;
    bot.usedPathPoints = usedPathPoints;
    // A fresh frame for each case, so that nothing read for an earlier one remains.
    Frame restored(match.context);
    CHECK(restoreSnapshot(restored, takeSnapshot(f)) ==
          (isRead ? "" : "The snapshot can't be read: a value that can't be"));
  }
}

TEST_CASE("what differs between two frames is told by name") {
  TestMatch match;
  Frame& f = match.start<PoisonSystem>();
  EntityRef entity = f.create();
  f.add<LiveData>(entity).hp = 50;
  Frame other(match.context);
  other.Copy(f);
  other.need<LiveData>(entity).hp = 49;
  other.Global().playerHolders[3].state = PlayerState::Dead;
  // Selecting the team battle happens in this frame alone, after the copy, so the other one still
  // has member 0.
  f.list(f.Global().modeSpecific.teamBattle().results).add(7);
  // The first value is from the first frame. A dash stands for what the other frame lacks, here
  // all that is inside the member it hasn't selected.
  CHECK(difference(f, other) ==
        "entity    0 LiveData.hp: 50 / 49\n"
        "globals.modeSpecific: member 8 / member 0\n"
        "globals.modeSpecific.results: 1 elements / -\n"
        "globals.modeSpecific.results[0]: 7 / -\n"
        "globals.modeSpecific.round: 0 / -\n"
        "globals.playerHolders[3].state: NotSpawned / Dead\n");
}

TEST_CASE("a dump holds the frame with all that it is played by, but for what its flags leave out") {
  TestMatch match;
  match.config.modeData.mode = HeadHunterModeData{.killsToWin = 5};
  Frame& f = match.start<PoisonSystem>();
  f.add<LiveData>(f.create()).hp = 50;
  std::string all = DumpFrame(f),
              little = DumpFrame(f, DumpFlag_NoRuntimeConfig | DumpFlag_NoIsVerified | DumpFlag_PrintRawValues);
  CHECK(all.starts_with("#### FRAME DUMP FOR 60 IsVerified=True ####\n\n# SimulationConfig\n"));
  CHECK(little.starts_with("#### FRAME DUMP FOR 60 ####\n"));
  // The line breaks around the text make it match a whole line. Leaving out the runtime
  // configuration must remove its heading as well as its values.
  for (const char* line : {"\n# RuntimeConfig\n", "\n.modeData.mode.killsToWin = 5\n"}) {
    CHECK(all.find(line) != all.npos);
    CHECK(little.find(line) == all.npos);
  }
  CHECK(all.find("\nentity    0 LiveData.hp = 50\n") != all.npos);
  CHECK(little.find("\n.DeltaTime = 1092\n") != all.npos);
  CHECK(DumpFrame(f, DumpFlag_ReadableDynamicDB).find("\n# DYNAMICDB\nNextGuid = -1\n") != all.npos);
}
