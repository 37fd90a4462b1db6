#pragma once
// Events that the scene of a match publishes while it gets ready.

namespace QV::Events {

struct MapSceneActivated {};   // the map's scene is loaded
struct AllResourcesLoaded {};  // all that the match shows is loaded: the client is ready

}  // namespace QV::Events
