#pragma once
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

// Packages of pictures and templates that come while the game runs, each loaded and let go by its name. A bundle is a tar archive
// on a plain file server, in a folder for the platform, and known by the MD5 digest of its bytes: what is damaged or another
// version isn't taken. Archives stay in the player's folder until the cache is cleared. "Textures/Sky_Night.jpg" in one is its
// asset "sky_night"; where no bundle is named (""), the first one that has the asset is meant.
class AssetBundleManager : public MonoSingleton<AssetBundleManager>::Default {
 public:
  using Text = std::string;
  using Names = std::vector<std::string>;
  using AssetBundleLoaded = engine::Callback<const Text&, bool, const Text&>;  // its name; whether it is there; why not

  // ---- bundles. The address is that of the server; "local": the game's own packages, assets/InbuiltAssetBundles/
  static Text GetUrlForBundle(const Text& name, const Text& address);
  static bool IsBundleCached(const Text& name, const Text& address, const Text& hash);
  static void LoadBundle(const Text& name, const Text& address, const Text& hash, const AssetBundleLoaded& callback);
  static bool DoesBundleExist(const Text& name);  // it was loaded once
  static bool IsBundleLoaded(const Text& name);
  static bool IsBundleCurrentlyLoading(const Text& name);
  static bool IsLoadingABundle();
  static Names GetKnownBundles();
  static void UnloadBundle(const Text& name, bool destroyInstances);  // with what was taken out of it
  static void UnloadAllBundles(bool destroyInstances);
  static void ClearCache();
  static int64_t GetCacheSize();  // bytes
  static float GetCacheSizeMB() { return float(GetCacheSize()) / (1 << 20); }

  // ---- what is in them. A texture, or a template as a SceneObject in no scene: Copy() it
  static Names GetAssetNamesInBundle(const Text& bundle);
  static bool IsAssetInBundle(const Text& asset, const Text& bundle);
  static Text GetAssetBundleForAsset(const Text& asset);                    // ""
  static Text AssetNameToAssetPath(const Text& asset, const Text& bundle);  // ""
  static bool IsAssetLoaded(const Text& asset, const Text& bundle);
  template <class T> static engine::Ref<T> LoadAsset(const Text& asset, const Text& bundle) {
    return Take(asset, bundle).template As<T>();
  }
  template <class T> static std::vector<engine::Ref<T>> LoadAllAssets(const Text& bundle) {
    std::vector<engine::Ref<T>> all;
    for (const Text& asset : GetAssetNamesInBundle(bundle))
      if (const engine::Ref<T> one = LoadAsset<T>(asset, bundle)) all.push_back(one);
    return all;
  }
  // Once the bundle is there, which is loaded if it must be; none: it can't be had.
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

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  static engine::Ref<engine::Object> Take(const Text& asset, Text bundle);
  // asset: that will be taken first; "": none
  static void WhenLoaded(const Text& bundle, const Text& asset, const Text& address, const Text& hash, engine::Callback<> then);
  static engine::Routine Fetch(Text name, Text url, Text hash, AssetBundleLoaded callback);
  static engine::Routine Wait(Text name, Text asset, Text address, Text hash, engine::Callback<> then);
  static engine::Routine UnpackPicture(Text asset, Text bundle);  // beside the game
};
