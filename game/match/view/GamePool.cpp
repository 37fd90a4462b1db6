/*
 * Fills the pools before a match by making instances of each template in four folders, with pauses
 * between templates.
 */
#include "game/match/view/GamePool.h"

#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "game/match/view/LoadingShare.h"
#include "game/match/view/PooledParticle.h"

namespace QV::Game {

COMPONENT(GamePool)

engine::Task<> GamePool::warmUp() {
  constexpr int FEW = 2, MANY = 8;
  LoadingShare share;
  for (const char* folder : {"match/views", "match/signs", "match/effects", "effects"})
    for (const std::string& file : engine::Content::all(folder, ".template")) {
      const std::string name = std::filesystem::path(file).stem().string();
      const int count = std::ranges::find(m_Many, name) != m_Many.end() ? MANY : FEW;
      std::vector<engine::Component*> made;
      // The instances are held together before they are returned. If each went back at once, the
      // next rent could hand out the same one, and the pool would gain one instead of 8.
      for (int i = 0; i < count; i++)
        if (engine::Component* one = rent(name, typeid(PooledParticle))) made.push_back(one);
      for (engine::Component* one : made) Return(one);
      co_await share.pause();
    }
}

}  // namespace QV::Game
