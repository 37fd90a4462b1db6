#pragma once
// What the scene of a match tells while it gets ready.

namespace QV::Events {

struct MapSceneActivated {};   // the map is there
struct AllResourcesLoaded {};  // all that the match shows is there: the client is ready

}  // namespace QV::Events
