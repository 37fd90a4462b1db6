#pragma once
// The map of a match's scene, which has its name.

#include "engine/core/Object.h"
#include "framework/core/EventAggregator.h"

namespace QV::Game {

class Map : public engine::Component {
 public:
  void Construct(Corvane::Core::EventAggregator& eventAggregator) { m_EventAggregator = &eventAggregator; }
  void onStarted() override;

 private:
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
};

// What people call a part of the map; it lies in the map's scene.
class MapPlace : public engine::Component {
 public:
  const std::string& placeNameId() const { return m_PlaceNameId; }
  FIELDS(m_PlaceNameId)

 private:
  std::string m_PlaceNameId;
};

}  // namespace QV::Game
