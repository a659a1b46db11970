#include "engine/storage/Resources.h"
#include <chrono>
#include <map>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/storage/ResourceMaker.h"

namespace engine {

using ResourceKey = std::pair<std::string, std::type_index>;  // path and type of a resource

static Static<std::map<ResourceKey, Owned<Object>>> loadedResources;
static Static<std::set<ResourceKey>> reportedMissing;  // missing resources that were logged; each is logged once

// ---- loading at once

// Creates a resource and keeps it. Null if there is none; throws if it can't be created.
static Ref<Object> CreateResource(const ResourceKey& key) {
  const auto& [path, type] = key;
  const ResourceSource* source = ResourceSource::Find(path, type);
  Owned<Object> created = source ? source->make(path) : nullptr;
  if (!created) return nullptr;
  const Ref<Object> resource = created.get();
  loadedResources[key] = std::move(created);
  return resource;
}

Ref<Object> Resources::Find(const std::string& path, const std::type_info& type) {
  const ResourceKey key(path, type);
  if (auto found = loadedResources.find(key); found != loadedResources.end()) return found->second.get();
  std::string reason;
  try {
    if (const Ref<Object> resource = CreateResource(key)) return resource;
  } catch (const std::exception& e) {
    reason = std::string(": ") + e.what();
  }
  if (reportedMissing.insert(key).second) LogWarning("no resource " + path + " (" + ClassName(type) + ")" + reason);
  return nullptr;
}

bool Resources::CanLoad(const std::string& path, const std::type_info& type) {
  const ResourceKey key(path, type);
  if (loadedResources.contains(key)) return true;
  try {
    return bool(CreateResource(key));
  } catch (const std::exception&) {
    return false;
  }
}

// Makes folders comparable with the beginning of a path: "Tracks" and "Tracks/" both become "Tracks/".
static void EndWithSlash(std::string& folder) {
  if (!folder.empty() && !folder.ends_with('/')) folder += '/';
}

std::vector<Ref<Object>> Resources::FindAll(std::string folder, const std::type_info& type) {
  EndWithSlash(folder);
  std::vector<Ref<Object>> all;
  for (const std::string& path : ResourceSource::ListPaths(folder, type)) all.push_back(Find(path, type));
  return all;
}

std::vector<std::pair<std::string, Ref<Object>>> Resources::AllLoaded() {
  std::vector<std::pair<std::string, Ref<Object>>> all;
  for (auto& [key, resource] : loadedResources) all.push_back({key.first, resource.get()});
  return all;
}

// ---- unloading

void Resources::Unload(Ref<Object> resource) {
  if (!resource) return;
  const bool canBeLoadedAgain = resource->Unload();  // frees the memory of a texture
  if (!canBeLoadedAgain) std::erase_if(loadedResources, [&](auto& entry) { return entry.second.get() == resource.Get(); });
}

void Resources::UnloadFolder(std::string folder) {
  EndWithSlash(folder);
  std::erase_if(loadedResources, [&](auto& entry) { return entry.first.first.starts_with(folder); });
}

Wait Resources::UnloadUnused() {
  for (auto& [key, resource] : loadedResources) resource->Unload();
  return NextFrame();  // waits for the next frame, so that the loading screen is drawn
}

// ---- loading in the background

static Static<std::multimap<LoadPriority, std::shared_ptr<ResourceLoad>, std::greater<>>> waitingLoads;  // the most urgent first
static Static<std::map<ResourceKey, std::vector<std::shared_ptr<ResourceLoad>>>> loadsOnWorkers;  // by the resource being created

static WorkerPool& Workers() {
  static WorkerPool workers("Maker", 2);
  return workers;
}

void Resources::Queue(
    std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, LoadPriority priority) {
  load->path = path;
  load->type = &type;
  waitingLoads.emplace(priority, std::move(load));
}

// Processes the most urgent loads for up to maxDuration, but at least one. Scripted runs process all loads, so that the same
// happens in the same frame of each run.
void Resources::ProcessQueue() {
  using namespace std::chrono;
  constexpr milliseconds maxDuration{4};
  const auto deadline = steady_clock::now() + maxDuration;
  const auto findReady = [] {
    return std::find_if(waitingLoads.begin(), waitingLoads.end(),
        [](const auto& entry) { return std::ranges::all_of(entry.second->dependencies, &ResourceLoad::IsDone); });
  };
  for (auto next = findReady(); next != waitingLoads.end(); next = findReady()) {
    const auto [priority, load] = *next;
    const bool isLoaded = loadedResources.contains({load->path, *load->type});
    const ResourceSource* source = isLoaded ? nullptr : ResourceSource::Find(load->path, *load->type);  // null: loaded or not found
    if (source && QueueDependencies(*load, *source, priority)) continue;

    waitingLoads.erase(next);
    const bool needsMainThread = !source || source->thread == ResourceSource::OnMainThread;
    if (needsMainThread) Finish(*load);
    else if (Clock::isRealTime) MakeOnWorker(load, *source);
    else MakeOnWorkerAndWait(*load, *source);
    if (Clock::isRealTime && steady_clock::now() >= deadline) return;
  }
}
static const EveryFrame processQueue(&Resources::ProcessQueue);

// Queues the other resources that the load depends on. Returns true if the load has to wait for them: it is processed again once
// they are loaded.
bool Resources::QueueDependencies(ResourceLoad& load, const ResourceSource& source, LoadPriority priority) {
  const bool areDone = !load.dependencies.empty();  // the load is only processed again once they are loaded
  if (areDone || !source.dependencies.type) return false;
  for (const std::string& path : source.dependencies.paths(load.path)) {
    const auto& dependency = load.dependencies.emplace_back(std::make_shared<ResourceLoad>());
    Queue(dependency, path, *source.dependencies.type, priority);
  }
  return !load.dependencies.empty();
}

// Creates the resource now, unless it is loaded already. Logs a missing resource.
void Resources::Finish(ResourceLoad& load) {
  load.object = Find(load.path, *load.type);
  load.isDone = true;
}

// A resource that a worker thread has created. It is shared, since a std::function can't hold what can't be copied.
using CreatedResource = std::shared_ptr<Owned<Object>>;

// Contains null if the resource can't be created. Finish then tries again on the main thread, and logs the reason.
static CreatedResource TryCreate(const std::string& path, const ResourceSource& source) {
  auto created = std::make_shared<Owned<Object>>();
  try {
    *created = source.make(path);
  } catch (const std::exception&) {}
  return created;
}

// Keeps the resource, unless the main thread has created it meanwhile.
static void KeepResource(const ResourceKey& key, const CreatedResource& created) {
  if (*created) loadedResources.try_emplace(key, std::move(*created));
}

void Resources::MakeOnWorker(const std::shared_ptr<ResourceLoad>& load, const ResourceSource& source) {
  const ResourceKey key(load->path, *load->type);
  loadsOnWorkers[key].push_back(load);
  if (loadsOnWorkers[key].size() > 1) return;  // created once for all loads
  Workers().Run([key, &source] {
    MainThread::Later([key, created = TryCreate(key.first, source)] {
      KeepResource(key, created);
      const auto loads = loadsOnWorkers.extract(key);
      if (!loads) return;
      for (auto& load : loads.mapped()) Finish(*load);
    });
  });
}

// For scripted runs: creates the resource on a worker thread, as in normal play, but waits for it.
void Resources::MakeOnWorkerAndWait(ResourceLoad& load, const ResourceSource& source) {
  const auto task = StartTask(Workers(), std::function([&] { return TryCreate(load.path, source); }));
  KeepResource({load.path, *load.type}, task->Result());
  Finish(load);
}

}  // namespace engine
