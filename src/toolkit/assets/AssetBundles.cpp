#include "toolkit/assets/AssetBundles.h"
#include <map>
#include <optional>
#include <set>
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

// A bundle that has been loaded since the start. Its assets are known by their names in lower case.
struct Bundle {
  std::optional<TarFiles> files;                        // empty while the bundle is unloaded
  std::map<std::string, std::string> paths;             // the assets' paths in the archive; kept when the bundle is unloaded
  std::map<std::string, Owned<Object>> unpackedAssets;  // the assets that have been used so far
};
Static<std::map<std::string, Bundle>> knownBundles;
Static<std::set<std::string>> loadingBundles;  // names

Bundle* Find(const std::string& name) {
  const auto found = knownBundles.find(name);
  return found == knownBundles.end() ? nullptr : &found->second;
}

// Returns the bundle of that name; for "", one that contains the asset, if possible a loaded one.
Bundle* FindBundleWith(const std::string& asset, const std::string& bundleName) {
  return Find(bundleName.empty() ? AssetBundleManager::GetAssetBundleForAsset(asset) : bundleName);
}

std::string AssetName(const std::string& path) {  // "Textures/Sky_Night.jpg" gives "sky_night"
  const std::string file = path.substr(path.rfind('/') + 1);
  return ToLower(file.substr(0, file.rfind('.')));
}

// Makes the contents of an archive available, and destroys the assets of an earlier version. Returns an error text, or "" after a
// success.
std::string StoreBundle(const std::string& name, const std::string& archive) {
  Bundle bundle;
  try {
    bundle.files = ReadTar(archive);
  } catch (const std::invalid_argument& e) {
    return e.what();
  }
  for (auto& [path, file] : *bundle.files) bundle.paths[AssetName(path)] = path;
  knownBundles[name] = std::move(bundle);
  return "";
}

// ---- cache: one file per version, so that a stale version is never loaded by mistake

std::string CacheFolder() { return Files::DataFolder() + "/AssetBundles"; }
// `hash` comes from the server: its digest is always a valid part of a file name.
std::string CachedFile(const std::string& url, const std::string& hash) {
  return CacheFolder() + "/" + ToHex(Md5(url)) + "-" + ToHex(Md5(hash));
}

bool HasHash(const std::string& archive, const std::string& hash) { return ToHex(Md5(archive)) == ToLower(hash); }

// ---- loading bundles

struct Archive {
  std::string bytes;
  std::string error;  // "" if it is complete
};

constexpr std::string_view localPrefix = "local/";

Archive ReadInbuilt(const std::string& url) {
  const std::string path = "InbuiltAssetBundles/" + url.substr(localPrefix.size());
  if (AssetPath(path).empty()) return {.error = "Bundle not found in Resources/" + path};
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
  loadingBundles.insert(source.name);
  const std::string url = AssetBundleManager::GetUrlForBundle(source.name, source.address);
  Archive archive;
  if (url.starts_with(localPrefix)) archive = ReadInbuilt(url);
  else co_await ReadOrDownload(url, source.hash, archive);

  const std::string error = archive.error.empty() ? StoreBundle(source.name, archive.bytes) : archive.error;
  if (!error.empty()) LogError("Could not load bundle: " + source.name + ". Error: " + error + ".Url: " + url);
  loadingBundles.erase(source.name);
  callback(source.name, /*isLoaded=*/error.empty(), error);
}

// ---- unpacking assets

bool IsTemplate(const std::string& path) { return path.ends_with(".json"); }  // every other asset is a picture

Owned<Object> DecodePicture(const std::string& path, const std::string& file) {
  return Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, path);
}

Owned<Object> LoadTemplate(const std::string& bundleName, const std::string& path, const std::string& file) {
  const std::string templateName = "bundles/" + bundleName + "/" + path.substr(0, path.rfind('.'));
  Templates::SetText(templateName, file);
  return Templates::Load(templateName);
}

// Returns null if the bundle isn't loaded, if it has no such asset, or if the asset's file is damaged.
Owned<Object> Unpack(const std::string& asset, const std::string& bundleName) {
  const std::string path = AssetBundleManager::AssetNameToAssetPath(asset, bundleName);
  if (path.empty() || !AssetBundleManager::IsBundleLoaded(bundleName)) return nullptr;
  const std::string& file = Find(bundleName)->files->at(path);
  try {
    if (IsTemplate(path)) return LoadTemplate(bundleName, path, file);
    return DecodePicture(path, file);
  } catch (const std::exception& e) {
    LogError("the bundle " + bundleName + " has a damaged " + path + ": " + e.what());
    return nullptr;
  }
}

// Unpacks a picture of a loaded bundle on another thread.
Routine UnpackPicture(std::string bundleName, std::string path) {
  static WorkerPool unpackers("Unpacker", 1);
  const auto picture = MakeShared<Owned<Object>>();
  const auto decode = [picture, path, file = Find(bundleName)->files->at(path)] { *picture = DecodePicture(path, file); };
  const auto unpacking = StartTask<void>(unpackers, decode);
  co_await unpacking;

  const bool isStillLoaded = AssetBundleManager::IsBundleLoaded(bundleName);
  if (*picture && isStillLoaded) Find(bundleName)->unpackedAssets.try_emplace(AssetName(path), std::move(*picture));
}

// Loads the bundle if necessary, and unpacks the asset in advance if it is a picture. Templates are unpacked at their first use.
Routine LoadAndUnpack(BundleSource source, std::string asset, Callback<> callback) {
  while (AssetBundleManager::IsBundleCurrentlyLoading(source.name)) co_await NextFrame();
  if (!AssetBundleManager::IsBundleLoaded(source.name)) co_await LoadRoutine(source, /*callback=*/{});

  const bool isPacked = AssetBundleManager::IsBundleLoaded(source.name) && !AssetBundleManager::IsAssetLoaded(asset, source.name);
  const std::string path = AssetBundleManager::AssetNameToAssetPath(asset, source.name);
  const bool isPicture = !path.empty() && !IsTemplate(path);
  if (isPacked && isPicture) co_await UnpackPicture(source.name, path);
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

bool AssetBundleManager::IsBundleLoaded(const std::string& name) {
  const Bundle* bundle = Find(name);
  return bundle && bundle->files;
}
bool AssetBundleManager::IsBundleCurrentlyLoading(const std::string& name) { return loadingBundles.contains(name); }

void AssetBundleManager::UnloadBundle(const std::string& name, bool destroyInstances) {
  if (!IsBundleLoaded(name)) return;
  Bundle& bundle = *Find(name);
  bundle.files.reset();
  if (destroyInstances) bundle.unpackedAssets.clear();
}

void AssetBundleManager::ClearCache() { Files::Delete(CacheFolder()); }

int64_t AssetBundleManager::GetCacheSize() {
  if (!Files::FolderExists(CacheFolder())) return 0;
  int64_t size = 0;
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

std::string AssetBundleManager::GetAssetBundleForAsset(const std::string& asset) {
  std::string unloadedBundle;
  for (auto& [name, bundle] : knownBundles) {
    if (!bundle.paths.contains(ToLower(asset))) continue;
    if (bundle.files) return name;
    if (unloadedBundle.empty()) unloadedBundle = name;
  }
  return unloadedBundle;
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
  Bundle* const bundle = Find(bundleName);
  if (!bundle) return nullptr;
  const std::string name = ToLower(asset);
  const auto unpacked = bundle->unpackedAssets.find(name);
  if (unpacked != bundle->unpackedAssets.end()) return unpacked->second.get();

  Owned<Object> newlyUnpacked = Unpack(asset, bundleName);
  if (!newlyUnpacked) return nullptr;
  return bundle->unpackedAssets.emplace(name, std::move(newlyUnpacked)).first->second.get();
}

void AssetBundleManager::WhenLoaded(const BundleSource& source, const std::string& asset, Callback<> callback) {
  if (const auto instance = Instance()) instance->StartRoutine(LoadAndUnpack(source, asset, std::move(callback)));
}

// ---- not called by the game yet

AssetBundleManager::Names AssetBundleManager::GetKnownBundles() {
  Names names;
  for (auto& [name, bundle] : knownBundles) names.push_back(name);
  return names;
}

void AssetBundleManager::UnloadAllBundles(bool destroyInstances) {
  for (const std::string& name : GetKnownBundles()) UnloadBundle(name, destroyInstances);
}

bool AssetBundleManager::DoesBundleExist(const std::string& name) { return Find(name) != nullptr; }
bool AssetBundleManager::IsLoadingABundle() { return !loadingBundles.empty(); }

bool AssetBundleManager::IsAssetInBundle(const std::string& asset, const std::string& bundleName) {
  const Bundle* bundle = Find(bundleName);
  return bundle && bundle->paths.contains(ToLower(asset));
}
