#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

// Downloadable packages of pictures and templates, loaded and unloaded by name while the game runs. A bundle is a tar archive on a
// plain file server, in a folder per platform, and is identified by the MD5 digest of its bytes: a damaged archive or one of
// another version is rejected. Archives stay in the player's folder until the cache is cleared. A bundle's file
// "Textures/Sky_Night.jpg" is its asset "sky_night". An empty bundle name ("") stands for the first bundle that contains the asset.
class AssetBundleManager : public MonoSingleton<AssetBundleManager>::Default {
 public:
  using Text = std::string;
  using Names = std::vector<std::string>;
  using AssetBundleLoaded = engine::Callback<const Text&, bool, const Text&>;  // bundle name; true if it is loaded; error text

  // ---- bundles. "address" is the server's; "local" stands for the game's own packages in assets/InbuiltAssetBundles/
  static Text GetUrlForBundle(const Text& name, const Text& address);
  static bool IsBundleCached(const Text& name, const Text& address, const Text& hash);
  static void LoadBundle(const Text& name, const Text& address, const Text& hash, const AssetBundleLoaded& callback);
  static bool IsBundleLoaded(const Text& name);
  static bool IsBundleCurrentlyLoading(const Text& name);
  static Names GetKnownBundles();
  static void UnloadBundle(const Text& name, bool destroyInstances);  // destroyInstances: also destroys its unpacked assets
  static void ClearCache();
  static int64_t GetCacheSize();  // bytes

  // ---- assets: a texture, or a template as a SceneObject outside any scene, to be instantiated with Copy()
  static Names GetAssetNamesInBundle(const Text& bundle);
  static bool IsAssetInBundle(const Text& asset, const Text& bundle);
  static Text GetAssetBundleForAsset(const Text& asset);                    // "" if there is none
  static Text AssetNameToAssetPath(const Text& asset, const Text& bundle);  // "" if there is none
  static bool IsAssetLoaded(const Text& asset, const Text& bundle);
  template <class T> static engine::Ref<T> LoadAsset(const Text& asset, const Text& bundle) {
    return GetOrUnpack(asset, bundle).template As<T>();
  }
  template <class T> static std::vector<engine::Ref<T>> LoadAllAssets(const Text& bundle) {
    std::vector<engine::Ref<T>> all;
    for (const Text& asset : GetAssetNamesInBundle(bundle))
      if (const engine::Ref<T> loaded = LoadAsset<T>(asset, bundle)) all.push_back(loaded);
    return all;
  }
  // Calls back once the bundle is loaded, and loads it if necessary. The asset is null if it isn't available.
  template <class T>
  static void LoadAssetAsync(const engine::Callback<engine::Ref<T>>& callback, const Text& asset, const Text& bundle,
      const Text& address, const Text& hash) {
    WhenLoaded(bundle, asset, address, hash, {Instance().Get(), [=] { callback(LoadAsset<T>(asset, bundle)); }});
  }
  template <class T>
  static void LoadAllAssetsAsync(const engine::Callback<const std::vector<engine::Ref<T>>&>& callback, const Text& bundle,
      const Text& address, const Text& hash) {
    WhenLoaded(bundle, "", address, hash, {Instance().Get(), [=] { callback(LoadAllAssets<T>(bundle)); }});
  }

  // ---- not called by the game yet
  static bool DoesBundleExist(const Text& name);  // true if it has ever been loaded
  static bool IsLoadingABundle();
  static void UnloadAllBundles(bool destroyInstances);
  static float GetCacheSizeMB() { return float(GetCacheSize()) / (1 << 20); }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  static engine::Ref<engine::Object> GetOrUnpack(const Text& asset, Text bundle);
  // Calls back once the bundle is loaded. asset: the one to unpack in advance, or "".
  static void WhenLoaded(const Text& bundle, const Text& asset, const Text& address, const Text& hash, engine::Callback<> callback);
  static engine::Routine Fetch(Text name, Text url, Text hash, AssetBundleLoaded callback);
  static engine::Routine Wait(Text name, Text asset, Text address, Text hash, engine::Callback<> callback);
  static engine::Routine UnpackPicture(Text asset, Text bundle);  // on a worker thread
};
