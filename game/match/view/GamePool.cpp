#include "game/match/view/GamePool.h"

#include <chrono>
#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "game/match/view/PooledParticle.h"

using Corvane::Core::BasicObjectPool;
using Corvane::Core::GameItemInjectPool;
using Corvane::Core::IPooledObject;

namespace QV::Game {

COMPONENT(GamePool)

BasicObjectPool* GamePool::poolOf(std::string_view name, const std::type_info& type) {
  auto known = m_Pools.find(name);
  if (known != m_Pools.end()) return known->second.get();
  std::unique_ptr<BasicObjectPool> pool;
  engine::Object* prototype = engine::Template::prototype(name);
  if (prototype) {
    const auto& all = prototype->components();
    auto own = std::find_if(all.begin(), all.end(), [](auto& c) { return dynamic_cast<IPooledObject*>(c.get()); });
    pool = std::make_unique<GameItemInjectPool>(own == all.end() ? &prototype->add(type) : own->get());
    pool->poolName = name;
    pool->Init(&object(), m_Scene ? &m_Scene->installer->GetContainer() : nullptr);
  } else {
    engine::logError("#POOL# doesn't contain name " + std::string(name));
  }
  return m_Pools.emplace(name, std::move(pool)).first->second.get();
}

engine::Component* GamePool::rent(std::string_view name, const std::type_info& type) {
  BasicObjectPool* pool = poolOf(name, type);
  return pool ? pool->Rent() : nullptr;
}

void GamePool::Return(engine::Component* instance) {
  auto* pooled = dynamic_cast<IPooledObject*>(instance);
  instance->object().setActive(false);
  if (pooled && pooled->pool) return pooled->pool->Return(instance);
  engine::logError("#POOL# failed return " + instance->object().name() + " - wrong type");
}

engine::Task<> GamePool::WarmUp() {
  using Clock = std::chrono::steady_clock;
  constexpr auto SHARE = std::chrono::milliseconds(8);  // of a picture
  constexpr int FEW = 2, MANY = 8;
  auto begin = Clock::now();
  for (const char* folder : {"match/views", "match/signs", "match/effects"})
    for (const std::string& file : engine::Content::all(folder, ".template")) {
      const std::string name = std::filesystem::path(file).stem().string();
      const int count = std::ranges::find(m_Many, name) != m_Many.end() ? MANY : FEW;
      std::vector<engine::Component*> made;
      for (int i = 0; i < count; i++)
        if (engine::Component* one = rent(name, typeid(PooledParticle))) made.push_back(one);
      for (engine::Component* one : made) Return(one);
      if (Clock::now() - begin < SHARE) continue;
      co_await engine::nextFrame();
      begin = Clock::now();
    }
}

int GamePool::rented() const {
  int count = 0;
  for (const auto& [name, pool] : m_Pools)
    if (pool) count += int(pool->instances().size()) - pool->idleCount();
  return count;
}

}  // namespace QV::Game
