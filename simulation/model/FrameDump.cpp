/*
 * Turns a frame into readable text, to look at it or to find where two frames part. DumpFrame
 * writes titled sections, of which the globals and entities are always there and the others depend
 * on flags; each section fills a Dump of its own. difference has stateOf build such lines for both
 * frames and compares them path by path. Both ways walk the entities through addEntities.
 */
#include "simulation/model/FrameDump.h"

#include "lockstep/state/AssetForms.h"
#include "lockstep/state/WireForms.h"
#include "lockstep/streams/Crc64.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/Dump.h"
#include "simulation/model/Frame.h"
#include "simulation/model/Registry.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

namespace {
std::string hexadecimal(std::span<const uint8_t> bytes) {
  std::string text;
  // The high four bits come first: 0xA7 gives A7.
  for (uint8_t byte : bytes) text += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
  return text;
}

std::string checksumOf(std::span<const uint8_t> bytes) {
  char text[17];
  std::snprintf(text, sizeof text, "%016llX", static_cast<unsigned long long>(crc64(0, bytes.data(), bytes.size())));
  return text;
}

void addEntities(Dump& dump, Frame& f, bool withChecksums = false) {
  for (int index = 0; index < f.entities.words() * 64; index++) {
    EntityRef entity = f.entities.at(index);
    if (!f.exists(entity)) continue;
    char path[32];
    std::snprintf(path, sizeof path, "entity %4d", index);
    // The version gets its own line, so frames whose entities at this index have equal components
    // but different versions still differ.
    dump.add(path + std::string(" version"), entity.version);
    f.entities.eachType(index, [&](int type) {
      void* component = f.entities.find(type, index);
      dumpComponent(type, component, path, dump);
      auto form = [&](FrameSerializer& s) {
        s.heap = &f.heap;
        Components::type(type).serialize(component, s);
      };
      if (withChecksums) dump.add(path + (" " + std::string(Components::type(type).name)), checksumOf(written(form)));
    });
  }
}

// `text` turns an asset's bytes into what the dump says of them.
void addAssets(Dump& dump, const Assets& assets, std::string (*text)(std::span<const uint8_t> bytes)) {
  for (auto [id, asset] : assets.all())
    dump.add(asset->path.empty() ? "asset " + std::to_string(id) : asset->path,
             text(written([&asset = asset](FrameSerializer& s) { serialize(asset, s); })));
}

// Only the frame number, globals and entities go in. The players' entries, the configs and the
// made assets don't, so difference says nothing about them.
Dump stateOf(Frame& f) {
  Dump dump(f.heap);
  dump.add("frame", f.Number);
  dump.add("globals", f.Global());
  addEntities(dump, f);
  return dump;
}
}  // namespace

std::string DumpFrame(Frame& f, int dumpFlags) {
  auto has = [dumpFlags](DumpFlags flag) { return (dumpFlags & flag) != 0; };
  std::string text = "#### FRAME DUMP FOR " + textOf(f.Number) +
                     (has(DumpFlag_NoIsVerified) ? "" : " IsVerified=" + textOf(f.IsVerified)) + " ####\n";
  // A section that isn't wanted returns before its fill runs, so leaving it out also saves the
  // work of building its lines.
  auto section = [&](bool wanted, const char* title, auto&& fill) {
    if (!wanted) return;
    Dump dump(f.heap, has(DumpFlag_PrintRawValues));
    fill(dump);
    text += "\n# " + std::string(title) + "\n";
    for (const auto& [path, value] : dump.lines) text += path + " = " + value + "\n";
  };
  section(!has(DumpFlag_NoSimulationConfig), "SimulationConfig",
          [&](Dump& dump) { dump.add("", f.SimulationConfig()); });
  section(!has(DumpFlag_NoRuntimeConfig), "RuntimeConfig", [&](Dump& dump) { dump.add("", f.Config()); });
  section(!has(DumpFlag_NoDeterministicSessionConfig), "SessionConfig", [&](Dump& dump) {
    dump.add("playerCount", f.PlayerCount());
    dump.add("updateRate", f.updateRate());
    dump.add("debugCommands", f.Context().debugAllowed);
  });
  section(!has(DumpFlag_NoRuntimePlayers), "PLAYERS", [&](Dump& dump) {
    for (const auto& [player, data] : f.PlayerData()) dump.add("[" + std::to_string(player) + "]", data);
  });
  section(true, "GLOBALS", [&](Dump& dump) { dump.add("", f.Global()); });  // the state of the physics among them
  section(true, "ENTITIES", [&](Dump& dump) { addEntities(dump, f, has(DumpFlag_ComponentChecksums)); });
  section(has(DumpFlag_AssetDBCheckums), "ASSETDB CHECKSUMS",
          [&](Dump& dump) { addAssets(dump, f.Context().assets, checksumOf); });
  section(!has(DumpFlag_NoDynamicDB), "DYNAMICDB", [&](Dump& dump) {
    const auto& made = f.assets.made();
    // Without this flag the whole bytes of each made asset are written in hexadecimal; with it,
    // only the name of its form.
    if (!has(DumpFlag_ReadableDynamicDB)) return addAssets(dump, made, hexadecimal);
    // The count is cast first because size() is unsigned, and -1 minus it would wrap round to a
    // huge number. Three made assets give -4.
    dump.add("NextGuid", -1 - int64_t(made.all().size()));
    for (const auto& [id, asset] : made.all())
      dump.add("asset " + std::to_string(id), std::string(formOf(*asset).name));
  });
  section(!has(DumpFlag_NoHeap), "HEAP", [&](Dump& dump) { dump.add("used bytes", f.heap.usedBytes()); });
  return text;
}

// The first pass finds lines that b lacks or has with another value, the second only those that a
// lacks, so no path is told twice. A dash stands for a missing line. Differences are counted even
// past mostLines: 25 with a limit of 20 give 20 lines and then "5 more". Equal states give an
// empty text.
std::string difference(Frame& a, Frame& b, int mostLines) {
  auto linesA = stateOf(a).lines, linesB = stateOf(b).lines;
  std::string text;
  int different = 0;
  auto tell = [&](const std::string& path, const std::string& inA, const std::string& inB) {
    if (different++ < mostLines) text += path + ": " + inA + " / " + inB + "\n";
  };
  for (const auto& [path, value] : linesA) {
    auto other = linesB.find(path);
    if (other == linesB.end()) tell(path, value, "-");
    else if (other->second != value) tell(path, value, other->second);
  }
  for (const auto& [path, value] : linesB)
    if (!linesA.contains(path)) tell(path, "-", value);
  if (different > mostLines) text += std::to_string(different - mostLines) + " more\n";
  return text;
}
