#pragma once
#include "framework/basics/ObjectPools.h"

namespace Corvane::Core {

struct ObjectPoolingRequest {
  std::string asset;
  int requiredCount = 1;
  std::string poolGroupName;
  bool autoInject = false;
};

// AddressableObjectPool adds this component to each copy: pools hand out components, and the template may have none.
struct PooledCopy : engine::Component {};

// Copies the template `asset`, which must be loaded before the first copy is rented.
class AddressableObjectPool : public engine::ComponentPool {
 public:
  std::string asset;
  engine::Ref<engine::Object> parent;
  std::string poolGroupName;
  engine::Ref<engine::Container> diContainer;  // null: copies aren't injected

  engine::Task<> PreloadAssetAsync();  // fails if there is no such template
  void Release() { m_LoadedAsset = nullptr; }
  void Return(engine::Component* instance) override;  // takes any component of the copy

 protected:
  engine::Component* CreateInstance() override;

 private:
  int m_InstanceCounter = 0;
  engine::Ref<engine::Object> m_LoadedAsset;
};

}  // namespace Corvane::Core
