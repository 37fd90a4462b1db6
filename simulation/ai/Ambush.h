#pragma once
// From time to time a horde rises out of the ground, around every player who lives.

class Frame;
struct AmbushEvent;

namespace Ambush {
void Initialize(Frame& f, const AmbushEvent& event);
void Update(Frame& f, const AmbushEvent& event);
}  // namespace Ambush
