#pragma once
// Builds the map that has the name of the match's scene.

#include "engine/core/Object.h"
#include "engine/core/Task.h"
#include "framework/events/EventAggregator.h"

namespace QV {
class IMatchRoom;
}

namespace QV::Game {

class Map : public engine::Component {
 public:
  NEEDS(m_EventAggregator, m_Room)
  void onStarted() override;

 private:
  engine::Task<> Build(std::string name);

  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::OptionalRef<IMatchRoom> m_Room;  // knows which variant of the map is played
};

// Marks a place in the map's scene with the name of that part of the map.
class MapPlace : public engine::Component {
 public:
  const std::string& placeNameId() const { return m_PlaceNameId; }
  FIELDS(m_PlaceNameId)

 private:
  std::string m_PlaceNameId;
};

}  // namespace QV::Game
