#pragma once
#include "framework/basics/ObjectPools.h"

namespace Corvane::Core {

struct ObjectPoolingRequest {
  std::string asset;
  int requiredCount = 1;
  std::string poolGroupName;
  bool autoInject = false;
};

// Stands on each copy that an AddressableObjectPool made, and is what it hands out: the copy may be any object.
struct PooledCopy : engine::Component {};

// Makes its instances from a template that is named, and loaded before the first is rented.
class AddressableObjectPool : public engine::ComponentPool {
 public:
  std::string asset;
  engine::Ref<engine::Object> parent;
  std::string poolGroupName;
  engine::Ref<engine::Container> diContainer;  // none: copies aren't injected

  engine::Task<> PreloadAssetAsync();  // fails if there is no such template
  void Release() { m_LoadedAsset = nullptr; }
  void Return(engine::Component* instance) override;  // or any component of the copy

 protected:
  engine::Component* CreateInstance() override;

 private:
  int m_InstanceCounter = 0;
  engine::Ref<engine::Object> m_LoadedAsset;
};

}  // namespace Corvane::Core
