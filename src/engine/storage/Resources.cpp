#include "engine/storage/Resources.h"
#include <chrono>
#include <list>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"

namespace engine {

using Key = std::pair<std::string, std::type_index>;
static auto& Makers() {
  static std::vector<const ResourceMaker*> makers;
  return makers;
}
static auto& Readers() {
  static std::vector<const ResourceReader*> readers;
  return readers;
}
static Static<std::map<Key, Owned<Object>>> loaded;
static Static<std::set<Key>> reportedMissing;  // missing resources that were logged; each is logged once
static Static<std::multimap<LoadPriority, std::shared_ptr<ResourceLoad>, std::greater<>>> queue;

void ResourceMaker::Add() { Makers().push_back(this); }
void ResourceReader::Add() { Readers().push_back(this); }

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

static bool IsInside(const std::string& path) { return path.find("..") == path.npos && !path.starts_with('/'); }

const ResourceSource* Resources::SourceOf(const std::string& path, std::type_index type) {
  for (auto* reader : Readers())
    if (reader->type == type && IsInside(path) && !AssetPath(path + reader->extension).empty()) return reader;
  const ResourceMaker* best = nullptr;
  for (auto* maker : Makers())
    if (maker->type == type && MatchesPattern(path, maker->pattern) && (!best || maker->pattern.size() > best->pattern.size()))
      best = maker;
  return best;
}

std::set<std::string> Resources::PathsIn(std::string folder, std::type_index type) {
  if (!folder.empty() && !folder.ends_with('/')) folder += '/';
  std::set<std::string> found;
  for (auto* reader : Readers())
    if (reader->type == type && IsInside(folder))
      for (const std::string& file : ListAssets(folder, reader->extension))
        found.insert(file.substr(0, file.size() - reader->extension.size()));
  for (auto* maker : Makers())
    if (maker->type == type)
      for (const std::string& path : maker->AllPaths())
        if (path.starts_with(folder)) found.insert(path);
  return found;
}

bool Resources::CanLoad(const std::string& path, std::type_index type) {
  if (loaded.contains({path, type})) return true;
  const ResourceSource* source = SourceOf(path, type);
  Owned<Object> created;  // only creating it tells whether it exists, since patterns also match names that don't
  try {
    if (source) created = source->make(path);
  } catch (const std::exception&) {}
  if (!created) return false;
  loaded[{path, type}] = std::move(created);
  return true;
}

Ref<Object> Resources::Find(const std::string& path, const std::type_info& type) {
  const Key key(path, type);
  if (auto found = loaded.find(key); found != loaded.end()) return found->second.get();
  std::string reason;
  try {
    const ResourceSource* source = SourceOf(path, type);
    Owned<Object> created = source ? source->make(path) : nullptr;
    if (created) {
      const Ref<Object> resource = created.get();
      loaded[key] = std::move(created);
      return resource;
    }
  } catch (const std::exception& e) {
    reason = std::string(": ") + e.what();
  }
  if (reportedMissing.insert(key).second) LogWarning("no resource " + path + " (" + ClassName(type) + ")" + reason);
  return nullptr;
}

void Resources::Unload(Ref<Object> resource) {
  if (resource && !resource->Unload()) std::erase_if(loaded, [&](auto& entry) { return entry.second.get() == resource.Get(); });
}

void Resources::UnloadFolder(const std::string& folder) {
  std::erase_if(loaded, [&](auto& entry) { return entry.first.first.starts_with(folder + "/"); });
}

Wait Resources::UnloadUnused() {
  for (auto& [key, resource] : loaded) resource->Unload();
  return NextFrame();
}

std::vector<std::pair<std::string, Ref<Object>>> Resources::AllLoaded() {
  std::vector<std::pair<std::string, Ref<Object>>> all;
  for (auto& [key, resource] : loaded) all.push_back({key.first, resource.get()});
  return all;
}

void Resources::Queue(
    std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, LoadPriority priority) {
  load->path = path;
  load->type = &type;
  queue.emplace(priority, std::move(load));
}

// Creates a resource on a worker thread. If that fails, Find tries again on the main thread and logs the reason.
void Resources::MakeOnWorker(std::shared_ptr<ResourceLoad> load, const ResourceSource& source) {
  static WorkerPool workers("Maker", 2);
  const auto make = [path = load->path, &source] {
    auto created = std::make_shared<Owned<Object>>();
    try {
      *created = source.make(path);
    } catch (const std::exception&) {}
    return created;
  };
  if (!Clock::isRealTime) {  // a scripted run waits for the result
    const std::shared_ptr<Owned<Object>> created = StartTask<std::shared_ptr<Owned<Object>>>(workers, make)->Result();
    if (*created) loaded[{load->path, *load->type}] = std::move(*created);
    load->object = Find(load->path, *load->type);
    load->isDone = true;
    return;
  }
  static Static<std::map<Key, std::vector<std::shared_ptr<ResourceLoad>>>> pendingLoads;
  const Key key(load->path, *load->type);
  pendingLoads[key].push_back(load);
  if (pendingLoads[key].size() > 1) return;  // created once for all requests
  workers.Run([key, type = load->type, make] {
    MainThread::Later([key, type, created = make()] {
      auto& resource = loaded[key];  // Find may have created it meanwhile
      if (!resource) resource = std::move(*created);
      if (!resource) loaded.erase(key);
      const auto requests = pendingLoads.extract(key);
      if (requests)
        for (auto& load : requests.mapped()) {
          load->object = Find(key.first, *type);
          load->isDone = true;
        }
    });
  });
}

// Loads as many queued resources as fit into 4 ms, but at least one. Scripted runs wait for all of them, so that the same happens
// in the same frame of each run.
void Resources::ProcessQueue() {
  using namespace std::chrono;
  const auto end = steady_clock::now() + milliseconds(4);
  auto isReady = [](const auto& entry) { return std::ranges::all_of(entry.second->dependencies, &ResourceLoad::IsDone); };
  while (true) {
    const auto next = std::find_if(queue.begin(), queue.end(), isReady);
    if (next == queue.end()) break;
    const std::shared_ptr<ResourceLoad> load = next->second;
    const bool isLoaded = loaded.contains({load->path, *load->type});
    const ResourceSource* source = isLoaded ? nullptr : SourceOf(load->path, *load->type);

    const bool mayHaveDependencies = source && source->dependencies.type && load->dependencies.empty();
    if (mayHaveDependencies) {
      for (const std::string& path : source->dependencies.paths(load->path)) {
        const auto& dependency = load->dependencies.emplace_back(std::make_shared<ResourceLoad>());
        Queue(dependency, path, *source->dependencies.type, next->first);
      }
      if (!load->dependencies.empty()) continue;  // they come first; this load stays in the queue
    }

    queue.erase(next);
    if (source && source->thread == ResourceSource::OnAnyThread) {
      MakeOnWorker(load, *source);
      continue;
    }
    load->object = Find(load->path, *load->type);
    load->isDone = true;
    if (Clock::isRealTime && steady_clock::now() >= end) break;
  }
}
static const EveryFrame processQueue(&Resources::ProcessQueue);

}  // namespace engine
