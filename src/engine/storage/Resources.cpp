#include "engine/storage/Resources.h"
#include <chrono>
#include <map>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/storage/ResourceMaker.h"

namespace engine {

using ResourceKey = std::pair<std::string, std::type_index>;  // path and type of a resource
static auto& Makers() {
  static std::vector<const ResourceMaker*> makers;
  return makers;
}
static auto& Readers() {
  static std::vector<const ResourceReader*> readers;
  return readers;
}
static Static<std::map<ResourceKey, Owned<Object>>> loadedResources;
static Static<std::set<ResourceKey>> reportedMissing;  // missing resources that were logged; each is logged once

// Loads in the background that haven't begun
static Static<std::multimap<LoadPriority, std::shared_ptr<ResourceLoad>, std::greater<>>> waitingLoads;
// Loads whose resources worker threads are creating
static Static<std::map<ResourceKey, std::vector<std::shared_ptr<ResourceLoad>>>> loadsOnWorkers;

void ResourceMaker::Register() { Makers().push_back(this); }
void ResourceReader::Register() { Readers().push_back(this); }

std::vector<std::string> ResourceMaker::AllPaths() const {
  if (paths) return paths();
  return pattern.find('*') == pattern.npos ? std::vector{pattern} : std::vector<std::string>();
}

static bool MatchesPattern(std::string_view path, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return path == pattern;
  if (!path.starts_with(pattern.substr(0, star))) return false;
  path.remove_prefix(star);
  pattern.remove_prefix(star + 1);
  while (true) {
    if (MatchesPattern(path, pattern)) return true;
    if (path.empty()) return false;
    path.remove_prefix(1);
  }
}

static bool IsInsideAssets(const std::string& path) { return path.find("..") == path.npos && !path.starts_with('/'); }

const ResourceSource* Resources::SourceOf(const std::string& path, std::type_index type) {
  for (auto* reader : Readers())
    if (reader->type == type && IsInsideAssets(path) && !AssetPath(path + reader->Extension()).empty()) return reader;
  const ResourceMaker* best = nullptr;
  for (auto* maker : Makers())
    if (maker->type == type && MatchesPattern(path, maker->Pattern()) &&
        (!best || maker->Pattern().size() > best->Pattern().size()))
      best = maker;
  return best;
}

// Makes folders comparable with the beginning of a path: "Tracks" and "Tracks/" both become "Tracks/".
static void EndWithSlash(std::string& folder) {
  if (!folder.empty() && !folder.ends_with('/')) folder += '/';
}

std::set<std::string> Resources::PathsIn(std::string folder, std::type_index type) {
  EndWithSlash(folder);
  std::set<std::string> found;
  for (auto* reader : Readers())
    if (reader->type == type && IsInsideAssets(folder))
      for (const std::string& file : ListAssets(folder, reader->Extension()))
        found.insert(file.substr(0, file.size() - reader->Extension().size()));
  for (auto* maker : Makers())
    if (maker->type == type)
      for (const std::string& path : maker->AllPaths())
        if (path.starts_with(folder)) found.insert(path);
  return found;
}

// Creates a resource and keeps it. Null if there is none; throws if it can't be created.
static Ref<Object> Create(const ResourceSource* source, const ResourceKey& key) {
  Owned<Object> created = source ? source->make(key.first) : nullptr;
  if (!created) return nullptr;
  const Ref<Object> resource = created.get();
  loadedResources[key] = std::move(created);
  return resource;
}

bool Resources::CanLoad(const std::string& path, std::type_index type) {
  if (loadedResources.contains({path, type})) return true;
  try {
    return bool(Create(SourceOf(path, type), {path, type}));  // tries it, since a pattern also matches names that don't exist
  } catch (const std::exception&) {
    return false;
  }
}

Ref<Object> Resources::Find(const std::string& path, const std::type_info& type) {
  const ResourceKey key(path, type);
  if (auto found = loadedResources.find(key); found != loadedResources.end()) return found->second.get();
  std::string reason;
  try {
    if (const Ref<Object> resource = Create(SourceOf(path, type), key)) return resource;
  } catch (const std::exception& e) {
    reason = std::string(": ") + e.what();
  }
  if (reportedMissing.insert(key).second) LogWarning("no resource " + path + " (" + ClassName(type) + ")" + reason);
  return nullptr;
}

// Object::Unload frees what can be loaded again, such as a texture's pixels. Resources that don't support it are destroyed instead.
void Resources::Unload(Ref<Object> resource) {
  if (resource && !resource->Unload())
    std::erase_if(loadedResources, [&](auto& entry) { return entry.second.get() == resource.Get(); });
}

void Resources::UnloadFolder(std::string folder) {
  EndWithSlash(folder);
  std::erase_if(loadedResources, [&](auto& entry) { return entry.first.first.starts_with(folder); });
}

Wait Resources::UnloadUnused() {
  for (auto& [key, resource] : loadedResources) resource->Unload();
  return NextFrame();  // waits for the next frame, so that the loading screen is drawn
}

std::vector<std::pair<std::string, Ref<Object>>> Resources::AllLoaded() {
  std::vector<std::pair<std::string, Ref<Object>>> all;
  for (auto& [key, resource] : loadedResources) all.push_back({key.first, resource.get()});
  return all;
}

// ---- loading in the background

static WorkerPool& Workers() {
  static WorkerPool workers("Maker", 2);
  return workers;
}

// Returns a function that creates the resource. It gives null if that fails: Find then tries again on the main thread and logs the
// reason.
static auto MakerFor(const std::string& path, const ResourceSource& source) {
  return [path, &source] {
    auto created = std::make_shared<Owned<Object>>();  // in a shared_ptr, since std::function can't hold what can't be copied
    try {
      *created = source.make(path);
    } catch (const std::exception&) {}
    return created;
  };
}

void Resources::Queue(
    std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, LoadPriority priority) {
  load->path = path;
  load->type = &type;
  waitingLoads.emplace(priority, std::move(load));
}

// Find returns the resource if it is loaded, and otherwise creates it now. It also logs missing ones.
void Resources::Finish(ResourceLoad& load) {
  load.object = Find(load.path, *load.type);
  load.isDone = true;
}

// For scripted runs: creates the resource on a worker thread, as in normal play, but waits for it.
void Resources::MakeOnWorkerAndWait(ResourceLoad& load, const ResourceSource& source) {
  using Created = std::shared_ptr<Owned<Object>>;
  const Created created = StartTask<Created>(Workers(), MakerFor(load.path, source))->Result();
  if (*created) loadedResources[{load.path, *load.type}] = std::move(*created);
  Finish(load);
}

void Resources::MakeOnWorker(const std::shared_ptr<ResourceLoad>& load, const ResourceSource& source) {
  const ResourceKey key(load->path, *load->type);
  loadsOnWorkers[key].push_back(load);
  if (loadsOnWorkers[key].size() > 1) return;  // created once for all requests
  Workers().Run([key, make = MakerFor(load->path, source)] {
    const auto created = make();
    MainThread::Later([key, created] {
      auto& resource = loadedResources[key];  // Find may have created it meanwhile
      if (!resource) resource = std::move(*created);
      if (!resource) loadedResources.erase(key);
      const auto requests = loadsOnWorkers.extract(key);
      if (!requests) return;
      for (auto& request : requests.mapped()) Finish(*request);
    });
  });
}

// Queues the resources that a load depends on. Returns true if the load has to wait for them. It is then processed again later,
// when they are there.
bool Resources::QueueDependencies(ResourceLoad& load, const ResourceSource& source, LoadPriority priority) {
  const bool areQueued = !load.dependencies.empty();
  if (areQueued || !source.dependencies.type) return false;
  for (const std::string& path : source.dependencies.paths(load.path)) {
    const auto& dependency = load.dependencies.emplace_back(std::make_shared<ResourceLoad>());
    Queue(dependency, path, *source.dependencies.type, priority);
  }
  return !load.dependencies.empty();
}

// Starts all loads that worker threads can do. Of the others, it does as many as fit into maxDuration, but at least one. Scripted
// runs wait for all loads, so that the same happens in the same frame of each run.
void Resources::ProcessQueue() {
  using namespace std::chrono;
  constexpr milliseconds maxDuration{4};
  const auto end = steady_clock::now() + maxDuration;
  // Returns the most urgent load whose dependencies are there.
  const auto findReady = [] {
    return std::find_if(waitingLoads.begin(), waitingLoads.end(),
        [](const auto& entry) { return std::ranges::all_of(entry.second->dependencies, &ResourceLoad::IsDone); });
  };
  for (auto next = findReady(); next != waitingLoads.end(); next = findReady()) {
    const std::shared_ptr<ResourceLoad> load = next->second;
    const bool isLoaded = loadedResources.contains({load->path, *load->type});
    const ResourceSource* source = isLoaded ? nullptr : SourceOf(load->path, *load->type);  // also null if there is none
    if (source && QueueDependencies(*load, *source, next->first)) continue;

    waitingLoads.erase(next);
    if (source && source->thread == ResourceSource::OnAnyThread) {
      if (Clock::isRealTime) MakeOnWorker(load, *source);
      else MakeOnWorkerAndWait(*load, *source);
      continue;
    }
    Finish(*load);
    if (Clock::isRealTime && steady_clock::now() >= end) break;
  }
}
static const EveryFrame processQueue(&Resources::ProcessQueue);

}  // namespace engine
