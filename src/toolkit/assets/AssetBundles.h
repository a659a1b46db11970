#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

// Downloadable packages of pictures and templates, loaded and unloaded by name while the game runs. The pictures of sales come from
// them.
//
// A bundle is a tar archive on a plain file server, in a folder per platform. Its version is identified by the MD5 digest of its
// bytes: a damaged archive or one of another version is rejected. Archives stay in the player's folder until the cache is cleared.
//
// An asset is known by its file's name without folder and extension, in upper or lower case: "Textures/Sky_Night.jpg" is
// "sky_night".
class AssetBundleManager : public MonoSingleton<AssetBundleManager>::Default {
 public:
  using Names = std::vector<std::string>;
  struct BundleSource {
    std::string name;
    // Address of the file server; "local" for packages in assets/InbuiltAssetBundles/, of which there are none yet
    std::string address;
    std::string hash;  // MD5 digest
  };

  // ---- bundles
  // Receives the name of the bundle, true if it is loaded, and an error text.
  using AssetBundleLoaded = engine::Callback<const std::string&, bool, const std::string&>;
  static void LoadBundle(const BundleSource& source, const AssetBundleLoaded& callback);
  static bool IsBundleLoaded(const std::string& name);
  static bool IsBundleCurrentlyLoading(const std::string& name);
  // destroyInstances: false keeps the assets that were in use until the bundle is loaded again
  static void UnloadBundle(const std::string& name, bool destroyInstances);
  static std::string GetUrlForBundle(const std::string& name, const std::string& address);

  // ---- downloaded archives
  static bool IsBundleCached(const BundleSource& source);
  static void ClearCache();
  static int64_t GetCacheSize();  // bytes

  // ---- assets: a texture, or a template as a SceneObject outside any scene, to be instantiated with Copy()
  // Loads the bundle if necessary, and then calls back. The asset is null if it isn't available.
  template <class T>
  static void LoadAssetAsync(
      const std::string& asset, const BundleSource& source, const engine::Callback<engine::Ref<T>>& callback) {
    WhenLoaded(source, asset, {Instance().Get(), [=] { callback(LoadAsset<T>(asset, source.name)); }});
  }
  // Doesn't load the bundle: returns null unless it is loaded, or the asset is still in memory. In this function and the next two,
  // "" stands for the bundle that GetAssetBundleForAsset returns.
  template <class T> static engine::Ref<T> LoadAsset(const std::string& asset, const std::string& bundle) {
    return GetOrUnpack(asset, bundle).template As<T>();
  }
  static bool IsAssetLoaded(const std::string& asset, const std::string& bundle);
  static std::string AssetNameToAssetPath(const std::string& asset, const std::string& bundle);  // path in the archive, or ""
  // Returns a bundle that contains the asset: if possible a loaded one, otherwise one that has been unloaded; "" if there is none.
  static std::string GetAssetBundleForAsset(const std::string& asset);
  static Names GetAssetNamesInBundle(const std::string& bundle);  // also if the bundle has been unloaded

  // ---- not called by the game yet
  static Names GetKnownBundles();                        // all bundles loaded since the start, even if they were unloaded later
  static bool DoesBundleExist(const std::string& name);  // true if GetKnownBundles contains the name
  static bool IsLoadingABundle();
  static void UnloadAllBundles(bool destroyInstances);
  static float GetCacheSizeMB() { return float(GetCacheSize()) / (1 << 20); }
  static bool IsAssetInBundle(const std::string& asset, const std::string& bundle);
  template <class T> static std::vector<engine::Ref<T>> LoadAllAssets(const std::string& bundle) {
    std::vector<engine::Ref<T>> all;
    for (const std::string& asset : GetAssetNamesInBundle(bundle))
      if (const engine::Ref<T> loaded = LoadAsset<T>(asset, bundle)) all.push_back(loaded);
    return all;
  }
  template <class T>
  static void LoadAllAssetsAsync(const BundleSource& source, const engine::Callback<const std::vector<engine::Ref<T>>&>& callback) {
    WhenLoaded(source, /*asset=*/"", {Instance().Get(), [=] { callback(LoadAllAssets<T>(source.name)); }});
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  static engine::Ref<engine::Object> GetOrUnpack(const std::string& asset, std::string bundleName);
  // Calls the callback once the bundle is loaded. asset: name of an asset to unpack in advance, or "".
  static void WhenLoaded(const BundleSource& source, const std::string& asset, engine::Callback<> callback);
};
