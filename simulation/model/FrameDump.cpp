#include "simulation/model/FrameDump.h"

#include "simulation/model/Dump.h"
#include "simulation/model/Frame.h"
#include "simulation/model/Registry.h"

static Dump linesOf(Frame& f) {
  Dump dump(f.heap);
  dump.add("frame", f.Number);
  dump.add("globals", f.Global());
  for (int index = 0; index < f.entities.words() * 64; index++) {
    EntityRef entity = f.entities.at(index);
    if (!f.exists(entity)) continue;
    char path[32];
    std::snprintf(path, sizeof path, "entity %4d", index);
    dump.add(path + std::string(" version"), entity.version);
    f.entities.eachType(index, [&](int type) { dumpComponent(type, f.entities.find(type, index), path, dump); });
  }
  return dump;
}

std::string dumpFrame(Frame& f) {
  std::string text;
  for (const auto& [path, value] : linesOf(f).lines) text += path + " = " + value + "\n";
  return text;
}

std::string difference(Frame& a, Frame& b, int mostLines) {
  auto linesA = linesOf(a).lines, linesB = linesOf(b).lines;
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
