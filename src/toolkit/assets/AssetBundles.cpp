#include "toolkit/assets/AssetBundles.h"
#include "core/extensions/TextExtensions.h"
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
using Text = AssetBundleManager::Text;

namespace {

constexpr const char* platform = "Android";  // the game presents itself as a phone everywhere

struct Bundle {
  enum class State { Unloaded, Loading, Loaded };
  State state = State::Unloaded;
  bool isKnown = false;                          // it has been loaded before
  TarFiles files;                                // empty unless it is loaded
  std::map<Text, Text> paths;                    // paths in the archive, by the assets' short names
  std::map<Text, Owned<Object>> unpackedAssets;  // assets unpacked so far
};
Static<std::map<Text, Bundle>> bundles;

const Bundle* Find(const Text& name) {
  const auto found = bundles.find(name);
  return found == bundles.end() ? nullptr : &found->second;
}

Bundle::State StateOf(const Text& name) { return Find(name) ? Find(name)->state : Bundle::State::Unloaded; }

Text ShortName(const Text& path) {
  const Text file = path.substr(path.rfind('/') + 1);
  return ToLower(file.substr(0, file.rfind('.')));
}

void StoreBundle(const Text& name, TarFiles files) {
  Bundle& bundle = bundles[name];
  bundle.isKnown = true;
  bundle.state = Bundle::State::Loaded;
  bundle.paths.clear();
  bundle.unpackedAssets.clear();
  for (auto& [path, file] : files) bundle.paths[ShortName(path)] = path;
  bundle.files = std::move(files);
}

bool IsPicture(const Text& path) { return !path.empty() && !path.ends_with(".json"); }

Owned<Object> MakeAsset(const Text& bundle, const Text& path, const Text& file) {
  if (IsPicture(path)) return Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, path);
  const Text name = "bundles/" + bundle + "/" + path.substr(0, path.rfind('.'));
  Templates::SetText(name, file);
  return Templates::Load(name);
}

// ---- cache: one file per version, so that a stale version is never loaded by mistake

Text CacheFolder() { return Files::DataFolder() + "/AssetBundles"; }
Text CachedFile(const Text& url, const Text& hash) { return CacheFolder() + "/" + ToHex(Md5(url)) + "-" + ToHex(Md5(hash)); }
bool IsVersion(const Text& archive, const Text& hash) { return ToHex(Md5(archive)) == ToLower(hash); }

struct Archive {
  Text bytes;
  Text error;  // "" if it is complete
};

// Reads one of the game's own packages. url: "local/…"
Archive ReadInbuilt(Text url) {
  Norv::Extensions::ReplaceAll(url, "local", "InbuiltAssetBundles");
  if (AssetPath(url).empty()) return {.error = "Bundle not found in Resources/" + url};
  return {.bytes = ReadAsset(url)};
}

// Reads an archive from the cache, or downloads it if it isn't there or is damaged.
Routine Download(Text url, Text hash, Archive& result) {
  const Text cached = CachedFile(url, hash);
  if (Files::Exists(cached)) {
    const auto reading = FileAsync::ReadAllText(cached);
    co_await reading;
    result.bytes = reading->Result();
  }
  if (IsVersion(result.bytes, hash)) co_return;

  const std::shared_ptr<HttpRequest> request = HttpRequest::Get(url);
  request->Send();
  co_await request;
  result.bytes = request->Body();
  const bool isSuccess = request->Error().empty() && request->Status() == 200;
  if (!isSuccess) result.error = request->Error() + " " + std::to_string(request->Status());
  else if (!IsVersion(result.bytes, hash)) result.error = "its hash isn't " + hash;
  else FileAsync::WriteAllText(cached, result.bytes);
}

}  // namespace

// ---- bundles

Text AssetBundleManager::GetUrlForBundle(const Text& name, const Text& address) {
  return address + (address.ends_with('/') ? "" : "/") + platform + "/" + name;
}
bool AssetBundleManager::IsBundleCached(const Text& name, const Text& address, const Text& hash) {
  return Files::Exists(CachedFile(GetUrlForBundle(name, address), hash));
}

void AssetBundleManager::LoadBundle(const Text& name, const Text& address, const Text& hash, const AssetBundleLoaded& callback) {
  if (IsBundleLoaded(name)) return callback(name, /*isLoaded=*/true, "Already loaded");
  if (IsBundleCurrentlyLoading(name)) return callback(name, /*isLoaded=*/false, name + "is currently loading");
  if (const auto instance = Instance()) instance->StartRoutine(Fetch(name, GetUrlForBundle(name, address), hash, callback));
}

Routine AssetBundleManager::Fetch(Text name, Text url, Text hash, AssetBundleLoaded callback) {
  bundles[name].state = Bundle::State::Loading;
  Archive archive;
  if (url.starts_with("local/")) archive = ReadInbuilt(url);
  else {
    Routine download = Download(url, hash, archive);
    co_await download;
  }
  if (archive.error.empty()) {
    try {
      StoreBundle(name, ReadTar(archive.bytes));
    } catch (const std::invalid_argument& e) {
      archive.error = e.what();
    }
  }
  const bool isLoaded = archive.error.empty();
  if (!isLoaded) {
    bundles[name].state = Bundle::State::Unloaded;
    LogError("Could not load bundle: " + name + ". Error: " + archive.error + ".Url: " + url);
  }
  callback(name, isLoaded, archive.error);
}

bool AssetBundleManager::DoesBundleExist(const Text& name) { return Find(name) && Find(name)->isKnown; }
bool AssetBundleManager::IsBundleLoaded(const Text& name) { return StateOf(name) == Bundle::State::Loaded; }
bool AssetBundleManager::IsBundleCurrentlyLoading(const Text& name) { return StateOf(name) == Bundle::State::Loading; }
bool AssetBundleManager::IsLoadingABundle() {
  return std::ranges::any_of(bundles, [](auto& entry) { return entry.second.state == Bundle::State::Loading; });
}
AssetBundleManager::Names AssetBundleManager::GetKnownBundles() {
  Names names;
  for (auto& [name, bundle] : bundles)
    if (bundle.isKnown) names.push_back(name);
  return names;
}

void AssetBundleManager::UnloadBundle(const Text& name, bool destroyInstances) {
  if (!IsBundleLoaded(name)) return;
  Bundle& bundle = bundles[name];
  bundle.state = Bundle::State::Unloaded;
  bundle.files.clear();
  if (destroyInstances) bundle.unpackedAssets.clear();
}
void AssetBundleManager::UnloadAllBundles(bool destroyInstances) {
  for (const Text& name : GetKnownBundles()) UnloadBundle(name, destroyInstances);
}

void AssetBundleManager::ClearCache() { Files::Delete(CacheFolder()); }
int64_t AssetBundleManager::GetCacheSize() {
  int64_t size = 0;
  if (Files::FolderExists(CacheFolder()))
    for (const Text& file : Files::List(CacheFolder())) size += Files::Size(file);
  return size;
}

// ---- assets

AssetBundleManager::Names AssetBundleManager::GetAssetNamesInBundle(const Text& bundle) {
  Names names;
  if (const Bundle* found = Find(bundle))
    for (auto& [name, path] : found->paths) names.push_back(name);
  return names;
}
bool AssetBundleManager::IsAssetInBundle(const Text& asset, const Text& bundle) {
  return Find(bundle) && Find(bundle)->paths.contains(ToLower(asset));
}

Text AssetBundleManager::GetAssetBundleForAsset(const Text& asset) {
  for (auto& [name, bundle] : bundles)
    if (bundle.paths.contains(ToLower(asset))) return name;
  return "";
}
Text AssetBundleManager::AssetNameToAssetPath(const Text& asset, const Text& bundle) {
  const Bundle* bundleData = Find(bundle.empty() ? GetAssetBundleForAsset(asset) : bundle);
  if (!bundleData) return "";
  const auto found = bundleData->paths.find(ToLower(asset));
  return found != bundleData->paths.end() ? found->second : "";
}
bool AssetBundleManager::IsAssetLoaded(const Text& asset, const Text& bundle) {
  const Bundle* bundleData = Find(bundle.empty() ? GetAssetBundleForAsset(asset) : bundle);
  return bundleData && bundleData->unpackedAssets.contains(ToLower(asset));
}

Ref<Object> AssetBundleManager::GetOrUnpack(const Text& asset, Text bundle) {
  if (bundle.empty()) bundle = GetAssetBundleForAsset(asset);
  if (!IsAssetInBundle(asset, bundle)) return nullptr;
  Bundle& bundleData = bundles[bundle];
  const Text name = ToLower(asset);
  if (const auto unpacked = bundleData.unpackedAssets.find(name); unpacked != bundleData.unpackedAssets.end())
    return unpacked->second.get();
  const Text& path = bundleData.paths[name];
  if (!IsBundleLoaded(bundle)) return nullptr;
  try {
    if (Owned<Object> unpackedAsset = MakeAsset(bundle, path, bundleData.files[path])) {
      const Ref<Object> result = unpackedAsset.get();
      bundleData.unpackedAssets[name] = std::move(unpackedAsset);
      return result;
    }
  } catch (const std::exception& e) {
    LogError("the bundle " + bundle + " has a damaged " + path + ": " + e.what());
  }
  return nullptr;
}

void AssetBundleManager::WhenLoaded(
    const Text& bundle, const Text& asset, const Text& address, const Text& hash, Callback<> callback) {
  if (const auto instance = Instance()) instance->StartRoutine(Wait(bundle, asset, address, hash, std::move(callback)));
}
Routine AssetBundleManager::Wait(Text name, Text asset, Text address, Text hash, Callback<> callback) {
  while (IsBundleCurrentlyLoading(name)) co_await NextFrame();
  if (!IsBundleLoaded(name)) {
    Routine fetching = Fetch(name, GetUrlForBundle(name, address), hash, {});
    co_await fetching;
  }
  if (IsBundleLoaded(name) && !IsAssetLoaded(asset, name)) {
    Routine unpacking = UnpackPicture(asset, name);
    co_await unpacking;
  }
  callback();
}

Routine AssetBundleManager::UnpackPicture(Text asset, Text name) {
  static WorkerPool unpackers("Unpacker", 1);
  const Text path = AssetNameToAssetPath(asset, name);
  if (!IsPicture(path)) co_return;
  const auto picture = MakeShared<Owned<Object>>();
  const auto unpacking = StartTask<void>(
      unpackers, [picture, name, path, file = bundles[name].files[path]] { *picture = MakeAsset(name, path, file); });
  co_await unpacking;
  if (*picture && IsBundleLoaded(name)) bundles[name].unpackedAssets.try_emplace(ToLower(asset), std::move(*picture));
}
