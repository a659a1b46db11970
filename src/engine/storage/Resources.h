#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <typeinfo>
#include <utility>
#include <vector>
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

namespace engine {

struct ResourceSource;

enum class LoadPriority : int8_t { Low, Normal, High, Highest };

// A load in the background; co_await it, or check IsDone each frame.
class ResourceLoad {
 public:
  bool IsDone() const { return isDone; }

 protected:
  Ref<Object> object;

 private:
  friend struct Resources;
  std::string path;
  const std::type_info* type = nullptr;
  std::vector<std::shared_ptr<ResourceLoad>> dependencies;  // loads that have to be done first
  bool isDone = false;
};
template <class T> class ResourceRequest : public ResourceLoad {
 public:
  Ref<T> Result() const;  // null until it is done, and if the resource is missing
};

// Loads resources by path, without a file ending: "Textures/Cases/gold". Each is loaded once and kept until unloaded. Templates are
// SceneObjects outside any scene: Load<SceneObject>(path)->Copy(). Loading a component class returns the template's component. A
// missing resource gives null and is logged once.
struct Resources {
  template <class T> static Ref<T> Load(const std::string& path) { return Cast<T>(Find(path, Type<T>())); }
  // Loads a resource in one of the next frames; the highest priority comes first.
  template <class T>
  static Shared<ResourceRequest<T>> LoadAsync(const std::string& path, LoadPriority priority = LoadPriority::Normal) {
    auto request = MakeShared<ResourceRequest<T>>();
    Queue(request, path, Type<T>(), priority);
    return request;
  }
  // Loads all resources in a folder and its subfolders, sorted by path: files, and those that a ResourceMaker lists.
  template <class T> static std::vector<Ref<T>> LoadAll(const std::string& folder) {
    std::vector<Ref<T>> all;
    for (const Ref<Object>& object : FindAll(folder, Type<T>()))
      if (Ref<T> resource = Cast<T>(object)) all.push_back(resource);
    return all;
  }
  // Returns true if the resource exists. Loads it, since there is no other way to find out.
  template <class T> static bool CanLoad(const std::string& path) { return CanLoad(path, Type<T>()); }

  static void Unload(Ref<Object> resource);      // frees a texture's memory until it is next shown; destroys any other resource
  static void UnloadFolder(std::string folder);  // destroys all resources in the folder, even those in use
  // Frees the memory of all textures. Those that are in use are loaded again when they are next shown.
  static Wait UnloadUnused();
  static std::vector<std::pair<std::string, Ref<Object>>> AllLoaded();  // with their paths; for development tools
  static void ProcessQueue();                                           // called once per frame

 private:
  template <class T> friend class ResourceRequest;
  template <class T> static constexpr bool isComponent = std::is_base_of_v<Component, T>;
  template <class T> static const std::type_info& Type() {
    if constexpr (isComponent<T>) return typeid(SceneObject);
    else return typeid(T);
  }
  template <class T> static Ref<T> Cast(const Ref<Object>& object) {
    if constexpr (isComponent<T>) return object ? object.As<SceneObject>()->template Get<T>() : nullptr;
    else return object.As<T>();
  }

  static Ref<Object> Find(const std::string& path, const std::type_info& type);
  static std::vector<Ref<Object>> FindAll(std::string folder, const std::type_info& type);
  static bool CanLoad(const std::string& path, const std::type_info& type);

  // ---- loads in the background, in the order of their steps
  static void Queue(std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, LoadPriority priority);
  static bool QueueDependencies(ResourceLoad& load, const ResourceSource& source, LoadPriority priority);
  static void MakeOnWorker(const std::shared_ptr<ResourceLoad>& load, const ResourceSource& source);
  static void MakeOnWorkerAndWait(ResourceLoad& load, const ResourceSource& source);
  static void Finish(ResourceLoad& load);
};
template <class T> Ref<T> ResourceRequest<T>::Result() const { return Resources::Cast<T>(object); }

}  // namespace engine
