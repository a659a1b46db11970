#include "engine/storage/ResourceMaker.h"

namespace engine {

// The lists are in functions, since makers and readers are static objects of other files, which may be created before static
// variables of this file.
static auto& Makers() {
  static std::vector<const ResourceMaker*> makers;
  return makers;
}
static auto& Readers() {
  static std::vector<const ResourceReader*> readers;
  return readers;
}
void ResourceMaker::Register() { Makers().push_back(this); }
void ResourceReader::Register() { Readers().push_back(this); }

// ---- paths of files. They are relative to the assets folder, and must not lead out of it.

static bool IsInsideAssets(const std::string& path) { return path.find("..") == path.npos && !path.starts_with('/'); }

static bool HasFile(const ResourceReader& reader, const std::string& path) {
  return IsInsideAssets(path) && !AssetPath(path + reader.extension).empty();
}

// ---- patterns

static bool MatchesPattern(std::string_view path, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return path == pattern;
  if (!path.starts_with(pattern.substr(0, star))) return false;

  // The star matches any number of characters, so this tries all lengths.
  path.remove_prefix(star);
  pattern.remove_prefix(star + 1);
  for (size_t length = 0; length <= path.size(); ++length)
    if (MatchesPattern(path.substr(length), pattern)) return true;
  return false;
}

static std::vector<std::string> PathsOf(const ResourceMaker& maker) {
  if (maker.listPaths) return maker.listPaths();
  const bool matchesOnePath = maker.pattern.find('*') == maker.pattern.npos;
  return matchesOnePath ? std::vector{maker.pattern} : std::vector<std::string>();
}

// ---- both

const ResourceSource* ResourceSource::Find(const std::string& path, std::type_index type) {
  for (const ResourceReader* reader : Readers())
    if (reader->type == type && HasFile(*reader, path)) return reader;

  const ResourceMaker* best = nullptr;
  for (const ResourceMaker* maker : Makers()) {
    if (maker->type != type || !MatchesPattern(path, maker->pattern)) continue;
    if (!best || maker->pattern.size() > best->pattern.size()) best = maker;
  }
  return best;
}

std::set<std::string> ResourceSource::ListPaths(const std::string& folder, std::type_index type) {
  std::set<std::string> paths;
  for (const ResourceReader* reader : Readers()) {
    if (reader->type != type || !IsInsideAssets(folder)) continue;
    for (const std::string& file : ListAssets(folder, reader->extension))
      paths.insert(file.substr(0, file.size() - reader->extension.size()));
  }
  for (const ResourceMaker* maker : Makers()) {
    if (maker->type != type) continue;
    for (const std::string& path : PathsOf(*maker))
      if (path.starts_with(folder)) paths.insert(path);
  }
  return paths;
}

}  // namespace engine
