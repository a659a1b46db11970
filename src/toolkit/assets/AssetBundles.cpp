#include "toolkit/assets/AssetBundles.h"
#include "engine/core/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/core/Text.h"
#include "engine/interface/Template.h"
#include "engine/net/Ciphers.h"
#include "engine/net/HttpRequest.h"
#include "engine/render/Texture.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Tar.h"

using namespace engine;
using BundleSource = AssetBundleManager::BundleSource;
using AssetBundleLoaded = AssetBundleManager::AssetBundleLoaded;

namespace {

constexpr const char* platform = "Android";  // the game presents itself as a phone everywhere

struct Bundle {
  enum class State { Unloaded, Loading, Loaded };
  State state = State::Unloaded;
  bool isKnown = false;                                 // the bundle has been loaded before
  TarFiles files;                                       // empty unless it is loaded
  std::map<std::string, std::string> paths;             // paths in the archive, by the assets' names
  std::map<std::string, Owned<Object>> unpackedAssets;  // assets unpacked so far, by their names
};
Static<std::map<std::string, Bundle>> bundles;

Bundle* Find(const std::string& name) {
  const auto found = bundles.find(name);
  return found == bundles.end() ? nullptr : &found->second;
}

Bundle::State StateOf(const std::string& name) {
  const Bundle* bundle = Find(name);
  return bundle ? bundle->state : Bundle::State::Unloaded;
}

std::string AssetName(const std::string& path) {  // "Textures/Sky_Night.jpg" gives "sky_night"
  const std::string file = path.substr(path.rfind('/') + 1);
  return ToLower(file.substr(0, file.rfind('.')));
}

void StoreBundle(const std::string& name, TarFiles files) {
  Bundle& bundle = bundles[name];
  bundle.isKnown = true;
  bundle.state = Bundle::State::Loaded;
  bundle.paths.clear();
  bundle.unpackedAssets.clear();
  for (auto& [path, file] : files) bundle.paths[AssetName(path)] = path;
  bundle.files = std::move(files);
}

bool IsPicture(const std::string& path) { return !path.empty() && !path.ends_with(".json"); }

Owned<Object> MakeAsset(const std::string& bundleName, const std::string& path, const std::string& file) {
  if (IsPicture(path)) return Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, path);
  const std::string templateName = "bundles/" + bundleName + "/" + path.substr(0, path.rfind('.'));
  Templates::SetText(templateName, file);
  return Templates::Load(templateName);
}

// ---- cache: one file per version, so that a stale version is never loaded by mistake

std::string CacheFolder() { return Files::DataFolder() + "/AssetBundles"; }
// `hash` comes from the server: its digest is always a valid part of a file name.
std::string CachedFile(const std::string& url, const std::string& hash) {
  return CacheFolder() + "/" + ToHex(Md5(url)) + "-" + ToHex(Md5(hash));
}

bool HasHash(const std::string& archive, const std::string& hash) { return ToHex(Md5(archive)) == ToLower(hash); }

// ---- loading

struct Archive {
  std::string bytes;
  std::string error;  // "" if it is complete
};

constexpr std::string_view localPrefix = "local/";

Archive ReadInbuilt(const std::string& url) {
  const std::string path = "InbuiltAssetBundles/" + url.substr(localPrefix.size());
  if (AssetPath(path).empty()) return {.error = "Bundle not found in assets/" + path};
  return {.bytes = ReadAsset(path)};
}

// Reads an archive from the cache, or downloads it if it isn't there or is damaged.
Routine ReadOrDownload(std::string url, std::string hash, Archive& result) {
  const std::string cached = CachedFile(url, hash);
  if (Files::Exists(cached)) {
    const auto reading = FileAsync::ReadAllText(cached);
    co_await reading;
    if (HasHash(reading->Result(), hash)) {
      result.bytes = reading->Result();
      co_return;
    }
  }

  const auto request = HttpRequest::Get(url);
  request->Send();
  co_await request;
  result.bytes = request->Body();
  const bool isSuccess = request->Error().empty() && request->Status() == 200;
  if (!isSuccess) result.error = request->Error() + " " + std::to_string(request->Status());
  else if (!HasHash(result.bytes, hash)) result.error = "its hash isn't " + hash;
  else FileAsync::WriteAllText(cached, result.bytes);
}

Routine LoadRoutine(BundleSource source, AssetBundleLoaded callback) {
  bundles[source.name].state = Bundle::State::Loading;
  const std::string url = AssetBundleManager::GetUrlForBundle(source.name, source.address);
  Archive archive;
  if (url.starts_with(localPrefix)) archive = ReadInbuilt(url);
  else co_await ReadOrDownload(url, source.hash, archive);
  if (archive.error.empty()) {
    try {
      StoreBundle(source.name, ReadTar(archive.bytes));
    } catch (const std::invalid_argument& e) {
      archive.error = e.what();
    }
  }
  const bool isLoaded = archive.error.empty();
  if (!isLoaded) {
    bundles[source.name].state = Bundle::State::Unloaded;
    LogError("Could not load bundle: " + source.name + ". Error: " + archive.error + ".Url: " + url);
  }
  callback(source.name, isLoaded, archive.error);
}

Routine UnpackPicture(std::string asset, std::string bundleName) {
  static WorkerPool unpackers("Unpacker", 1);
  const std::string path = AssetBundleManager::AssetNameToAssetPath(asset, bundleName);
  if (!IsPicture(path)) co_return;
  const auto picture = MakeShared<Owned<Object>>();
  const auto unpacking = StartTask<void>(unpackers,
      [picture, bundleName, path, file = bundles[bundleName].files[path]] { *picture = MakeAsset(bundleName, path, file); });
  co_await unpacking;

  // The bundle may have been unloaded meanwhile.
  Bundle& bundle = bundles[bundleName];
  if (*picture && bundle.state == Bundle::State::Loaded) bundle.unpackedAssets.try_emplace(ToLower(asset), std::move(*picture));
}

// Loads the bundle if necessary, and unpacks the asset in advance if it is a picture. Templates are unpacked at their first use.
Routine LoadAndUnpack(BundleSource source, std::string asset, Callback<> callback) {
  while (StateOf(source.name) == Bundle::State::Loading) co_await NextFrame();
  if (!AssetBundleManager::IsBundleLoaded(source.name)) co_await LoadRoutine(source, /*callback=*/{});
  if (AssetBundleManager::IsBundleLoaded(source.name) && !AssetBundleManager::IsAssetLoaded(asset, source.name))
    co_await UnpackPicture(asset, source.name);
  callback();
}

}  // namespace

// ---- bundles

std::string AssetBundleManager::GetUrlForBundle(const std::string& name, const std::string& address) {
  return address + (address.ends_with('/') ? "" : "/") + platform + "/" + name;
}

bool AssetBundleManager::IsBundleCached(const BundleSource& source) {
  return Files::Exists(CachedFile(GetUrlForBundle(source.name, source.address), source.hash));
}

void AssetBundleManager::LoadBundle(const BundleSource& source, const AssetBundleLoaded& callback) {
  const std::string& name = source.name;
  if (IsBundleLoaded(name)) return callback(name, /*isLoaded=*/true, "Already loaded");
  if (IsBundleCurrentlyLoading(name)) return callback(name, /*isLoaded=*/false, name + "is currently loading");
  if (const auto instance = Instance()) instance->StartRoutine(LoadRoutine(source, callback));
}

bool AssetBundleManager::IsBundleLoaded(const std::string& name) { return StateOf(name) == Bundle::State::Loaded; }
bool AssetBundleManager::IsBundleCurrentlyLoading(const std::string& name) { return StateOf(name) == Bundle::State::Loading; }
bool AssetBundleManager::IsLoadingABundle() {
  return std::ranges::any_of(bundles, [](auto& entry) { return entry.second.state == Bundle::State::Loading; });
}

bool AssetBundleManager::DoesBundleExist(const std::string& name) {
  const Bundle* bundle = Find(name);
  return bundle && bundle->isKnown;
}

AssetBundleManager::Names AssetBundleManager::GetKnownBundles() {
  Names names;
  for (auto& [name, bundle] : bundles)
    if (bundle.isKnown) names.push_back(name);
  return names;
}

void AssetBundleManager::UnloadBundle(const std::string& name, bool destroyInstances) {
  if (!IsBundleLoaded(name)) return;
  Bundle& bundle = bundles[name];
  bundle.state = Bundle::State::Unloaded;
  bundle.files.clear();
  if (destroyInstances) bundle.unpackedAssets.clear();
}

void AssetBundleManager::UnloadAllBundles(bool destroyInstances) {
  for (const std::string& name : GetKnownBundles()) UnloadBundle(name, destroyInstances);
}

void AssetBundleManager::ClearCache() { Files::Delete(CacheFolder()); }
int64_t AssetBundleManager::GetCacheSize() {
  int64_t size = 0;
  if (Files::FolderExists(CacheFolder()))
    for (const std::string& file : Files::List(CacheFolder())) size += Files::Size(file);
  return size;
}

// ---- assets

AssetBundleManager::Names AssetBundleManager::GetAssetNamesInBundle(const std::string& bundleName) {
  Names names;
  if (const Bundle* bundle = Find(bundleName))
    for (auto& [name, path] : bundle->paths) names.push_back(name);
  return names;
}

bool AssetBundleManager::IsAssetInBundle(const std::string& asset, const std::string& bundleName) {
  const Bundle* bundle = Find(bundleName);
  return bundle && bundle->paths.contains(ToLower(asset));
}

// Bundles are remembered when they are unloaded, so a loaded one that contains the asset is preferred.
std::string AssetBundleManager::GetAssetBundleForAsset(const std::string& asset) {
  std::string unloadedBundle;
  for (auto& [name, bundle] : bundles) {
    if (!bundle.paths.contains(ToLower(asset))) continue;
    if (bundle.state == Bundle::State::Loaded) return name;
    if (unloadedBundle.empty()) unloadedBundle = name;
  }
  return unloadedBundle;
}

// Returns the bundle of that name; for "", one that contains the asset, if possible a loaded one.
static Bundle* FindBundleWith(const std::string& asset, const std::string& bundleName) {
  return Find(bundleName.empty() ? AssetBundleManager::GetAssetBundleForAsset(asset) : bundleName);
}

std::string AssetBundleManager::AssetNameToAssetPath(const std::string& asset, const std::string& bundleName) {
  const Bundle* bundle = FindBundleWith(asset, bundleName);
  if (!bundle) return "";
  const auto found = bundle->paths.find(ToLower(asset));
  return found == bundle->paths.end() ? "" : found->second;
}

bool AssetBundleManager::IsAssetLoaded(const std::string& asset, const std::string& bundleName) {
  const Bundle* bundle = FindBundleWith(asset, bundleName);
  return bundle && bundle->unpackedAssets.contains(ToLower(asset));
}

Ref<Object> AssetBundleManager::GetOrUnpack(const std::string& asset, std::string bundleName) {
  if (bundleName.empty()) bundleName = GetAssetBundleForAsset(asset);
  Bundle* bundle = Find(bundleName);
  if (!bundle) return nullptr;
  const std::string name = ToLower(asset);
  if (const auto unpacked = bundle->unpackedAssets.find(name); unpacked != bundle->unpackedAssets.end())
    return unpacked->second.get();
  const auto path = bundle->paths.find(name);
  if (path == bundle->paths.end() || bundle->state != Bundle::State::Loaded) return nullptr;
  try {
    Owned<Object> unpacked = MakeAsset(bundleName, path->second, bundle->files[path->second]);
    const Ref<Object> result = unpacked.get();
    if (unpacked) bundle->unpackedAssets[name] = std::move(unpacked);
    return result;
  } catch (const std::exception& e) {
    LogError("the bundle " + bundleName + " has a damaged " + path->second + ": " + e.what());
    return nullptr;
  }
}

void AssetBundleManager::WhenLoaded(const BundleSource& source, const std::string& asset, Callback<> callback) {
  if (const auto instance = Instance()) instance->StartRoutine(LoadAndUnpack(source, asset, std::move(callback)));
}
