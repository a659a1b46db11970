#include "engine/storage/Resources.h"
#include <list>
#include <set>
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"

namespace engine {

using Key = std::pair<std::string, std::type_index>;
static auto& Makers() { static std::vector<const ResourceMaker*> makers; return makers; }
static auto& Readers() { static std::vector<const ResourceReader*> readers; return readers; }
static Static<std::map<Key, Owned<Object>>> loaded;
static Static<std::set<Key>> missed;                   // told once each
static Static<std::multimap<int, std::shared_ptr<ResourceLoad>, std::greater<int>>> queue;

ResourceMaker::ResourceMaker(std::string pattern, std::type_index type, Make make)
    : pattern(std::move(pattern)), type(type), make(std::move(make)) { Makers().push_back(this); }
ResourceReader::ResourceReader(std::string ending, std::type_index type, Read read)
    : ending(std::move(ending)), type(type), read(std::move(read)) { Readers().push_back(this); }

static bool Fits(std::string_view path, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return path == pattern;
  if (!path.starts_with(pattern.substr(0, star))) return false;
  path.remove_prefix(star), pattern.remove_prefix(star + 1);
  for (;; path.remove_prefix(1)) {
    if (Fits(path, pattern)) return true;
    if (path.empty()) return false;
  }
}

static bool IsInside(const std::string& path) { return path.find("..") == path.npos && !path.starts_with('/'); }

Owned<Object> Resources::Make(const std::string& path, std::type_index type) {
  for (auto* reader : Readers())
    if (reader->type == type && IsInside(path) && !AssetPath(path + reader->ending).empty()) return reader->read(ReadAsset(path + reader->ending), path);
  const ResourceMaker* best = nullptr;
  for (auto* maker : Makers())
    if (maker->type == type && Fits(path, maker->pattern) && (!best || maker->pattern.size() > best->pattern.size())) best = maker;
  return best ? best->make(path) : nullptr;
}

bool Resources::Answers(const std::string& path, std::type_index type) {
  if (auto found = loaded.find({path, type}); found != loaded.end()) return true;
  Owned<Object> made;                                  // only making it tells: a pattern promises more than there is
  try { made = Make(path, type); } catch (...) { return false; }
  return made && (loaded[{path, type}] = std::move(made));
}

Ref<Object> Resources::Find(const std::string& path, const std::type_info& type) {
  const Key key(path, type);
  if (auto found = loaded.find(key); found != loaded.end()) return found->second.get();
  std::string reason;
  try {
    if (Owned<Object> made = Make(path, type)) return (loaded[key] = std::move(made)).get();
  } catch (const std::exception& e) { reason = std::string(": ") + e.what(); }
  if (missed.insert(key).second) LogWarning("no resource " + path + " (" + ClassName(type) + ")" + reason);
  return nullptr;
}

void Resources::Unload(Ref<Object> resource) {
  if (resource && !resource->Unload()) std::erase_if(loaded, [&](auto& entry) { return entry.second.get() == resource.Get(); });
}

void Resources::Queue(std::shared_ptr<ResourceLoad> load, const std::string& path, const std::type_info& type, int priority) {
  load->path = path, load->type = &type;
  queue.emplace(priority, std::move(load));
}

// As many as fit in the time that a frame can spare, but always one.
void Resources::Serve() {
  using namespace std::chrono;
  const auto end = steady_clock::now() + milliseconds(4);
  while (!queue.empty()) {
    const std::shared_ptr<ResourceLoad> load = queue.begin()->second;
    queue.erase(queue.begin());
    load->object = Find(load->path, *load->type);
    load->done = true;
    if (steady_clock::now() >= end) break;
  }
}
static const EveryFrame serve(&Resources::Serve);

}  // namespace engine
