#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>
#include "core/pooling/TemplatePool.h"
#include "engine/core/Static.h"

namespace Norv::Pooling {

// Prepared copies of templates, called instances, for short-lived objects in a race such as effects, projectiles and markers.
// Elements of the interface use a VerySimpleObjectPool instead.
class Pool : public engine::Component {
 public:
  bool m_AutoInitialize = true;  // calls Initialize when the object is created
  std::vector<TemplatePoolDescriptor> m_PoolDescriptors;

  void Initialize();                                                  // creates the instances for m_PoolDescriptors
  void CreateTemplatePool(const TemplatePoolDescriptor& descriptor);  // adds a template, or changes its pool
  // Returns true for a template of this pool, and for an instance of any pool.
  bool Contains(engine::Ref<engine::SceneObject> object) const;

  // Returns an instance of a template, or null if none is available. The instance keeps its last position until the caller moves
  // it. PooledInstance returns it to the pool.
  template <class T> engine::Ref<T> Spawn(engine::Ref<T> prefab) {
    TemplatePool* pool = GetTemplatePool(prefab ? prefab->object->Transform() : nullptr);
    return pool ? pool->template Spawn<T>() : nullptr;
  }
  void DespawnAll();  // despawns the instances of all templates

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  bool IsInitialized() const { return mInitialized; }
  engine::Ref<engine::Transform> Spawn(engine::Ref<engine::Transform> prefab);
  void Despawn(engine::Ref<engine::Transform> instance);
  void DespawnAll(engine::Ref<engine::Transform> prefab);

 private:
  void AddTemplatePool(const TemplatePoolDescriptor& descriptor);
  TemplatePool* GetTemplatePool(engine::Ref<engine::Transform> prefab);  // null, with a log message, if the template has no pool

  std::unordered_map<engine::Ref<engine::Transform>, std::unique_ptr<TemplatePool>> mPoolsByTemplate;
  bool mInitialized = false;
};

// Finds pools by the names of their objects.
class Pools {
 public:
  static engine::Ref<Pool> Get(const std::string& name);  // null if there is none
  static bool Exists(const std::string& name) { return bool(Get(name)); }
  static void Register(engine::Ref<Pool> pool);
  static void Deregister(engine::Ref<Pool> pool);

 private:
  static engine::Static<std::unordered_map<std::string, engine::Ref<Pool>>> mPoolLookup;
};

}  // namespace Norv::Pooling
