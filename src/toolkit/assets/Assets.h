#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/UIPopupType.h"
#include "toolkit/framework/UIScreenType.h"

namespace engine {
class Image;
class Material;
class RawImage;
class Texture;
}  // namespace engine

// Loads the resources packaged with the game, by folder and name: pictures, materials, templates of the interface, and the timing
// of its animations. Missing resources are replaced by a fallback. Also frees memory when the system runs low on it.
class Assets : public MonoSingleton<Assets>::Default {
 public:
  using TextureRef = engine::Ref<engine::Texture>;
  using ImageRef = engine::Ref<engine::RawImage>;

  // ---- sprites. A sprite is named by its path. An Image loads it by itself, so callers needn't load or release it.
  static constexpr ResourceFolder garageSpriteAtlas{"Garage/"};
  static inline const std::string iconMissingSprite = "icon/missing";  // the fallback where no other is given
  static inline const std::string carMissingSprite = "icon/car";
  static inline const std::string carPartMissingSprite = "icon/wheel";
  static std::string LoadSprite(const ResourceFolder& folder, const std::string& name, const std::string& fallback = "");
  static std::string GetSprite(const ResourceFolder& atlas, const std::string& name, const std::string& fallback = "") {
    return LoadSprite(atlas, name, fallback);  // an atlas is a folder like any other
  }

  // ---- textures. They are reference-counted: release each one that you have loaded. The last release frees its memory. Fallbacks
  // aren't counted; releasing one is harmless, since a texture that is still shown loads itself again.
  static TextureRef avatarMissingTexture();  // the fallback where no other is given
  static TextureRef LoadTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback = nullptr);
  // Starts to load a texture into an image, which stays hidden meanwhile if it is empty.
  static void LoadTextureAsync(const ResourceFolder& folder, const std::string& name, ImageRef image, TextureRef fallback = nullptr,
      const engine::Callback<>& onComplete = {});
  // Returns a routine that loads a texture; the caller has to start it.
  static engine::Routine LoadTextureAsync(
      ResourceFolder folder, std::string name, TextureRef fallback, engine::Callback<TextureRef> callback);

  static void UnloadResourcesTexture(TextureRef texture);  // releases one reference
  static void UnloadResourcesTexture(ImageRef image);      // releases the texture that the image shows, and clears the image
  static void UnloadAllResourceTexture();                  // releases one reference to each texture; those with more stay loaded

  static void RegisterKeepTextureLoaded(TextureRef texture, bool keepLoaded);  // true: it stays loaded even without references
  static void UnregisterAllKeepTextures();  // also resets all reference counts, so the next release of a texture frees it

  // ---- avatars: textures that are released like others, but stay loaded, since they are requested again and again
  static TextureRef LoadInBuiltAvatar(int index);  // from 1
  static TextureRef LoadAvatarTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback = nullptr);

  // ---- materials
  static engine::Ref<engine::Material> LoadMaterial(const std::string& path);
  static engine::Ref<engine::Material> glowMaterial();  // brightens a picture within its outline; "_Glow" (0 to 1): how much

  // ---- templates of the interface (AssetsInterface.cpp). A template's path ends with the name of its class.
  static std::vector<UIScreenAsset> screenTemplatePaths();  // one per screen; the path is empty if its class doesn't exist
  static std::vector<UIPopupAsset> popupTemplatePaths();    // the same for popups
  static std::string GetScreenPath(UIScreenType type);      // "" if there is none
  static bool HasTemplate(const std::string& path);
  // Returns null and logs an error if the template can't be instantiated.
  static engine::Ref<engine::SceneObject> MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent);
  // The same for a template whose topmost object has a component T, which it returns.
  template <class T>
  static engine::Ref<T> LoadAndInstantiate(const std::string& path, engine::Ref<engine::SceneObject> parent = nullptr) {
    engine::Ref<engine::SceneObject> instantiated = MakeTemplate(path, parent);
    if (!instantiated) return nullptr;
    engine::Ref<T> component = instantiated->Get<T>();
    if (!component) instantiated->Destroy();  // the caller gets no reference with which to destroy it
    return component;
  }

  // ---- animations that the whole interface shares
  static const AnimationDefinition& popupOpenAnimation() { return AnimationDefinition::Get("popupOpen"); }
  static const AnimationDefinition& popupCloseAnimation() { return AnimationDefinition::Get("popupClose"); }
  static const AnimationDefinition& popupBgFadeAnimation() { return AnimationDefinition::Get("popupBgFade"); }
  static const AnimationDefinition& buttonDownAnimation() { return AnimationDefinition::Get("buttonDown"); }
  static const AnimationDefinition& buttonUpAnimation() { return AnimationDefinition::Get("buttonUp"); }

  // ---- memory: unused resources are unloaded when the system runs low on it
  static bool HasApplicationHadMemoryWarning() { return IsInstantiated() && _Instance()->FirstMemoryWarning; }

  // ---- not called by the game yet
  static void LoadSpriteAsync(
      const ResourceFolder& folder, const std::string& name, engine::Ref<engine::Image> image, const std::string& fallback = "");
  // Loads the first of these textures that exists.
  static TextureRef LoadTexture(const ResourceFolder& folder, const std::vector<std::string>& names);
  static void LoadAvatarTextureAsync(const ResourceFolder& folder, const std::string& name, ImageRef image,
      TextureRef fallback = nullptr, const engine::Callback<>& onComplete = {});
  static void LoadInBuiltAvatarAsync(int index, ImageRef image);
  static void OutputLog();  // logs the loaded textures, one per line
  // Calls LoadAndInstantiate in the next frame, unless the application quits.
  template <class T>
  static void LoadAndInstantiateAsync(const std::string& path, const engine::Callback<engine::Ref<T>>& callback) {
    RunNextFrame([path, callback] { callback(LoadAndInstantiate<T>(path)); });
  }

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static void RunNextFrame(std::function<void()> work);

  void OnLowMemory();
  bool FirstMemoryWarning = false;              // the system has warned at least once
  int memoryWarningCount = 0;                   // number of warnings that made the game free memory
  std::optional<double> lastMemoryWarningTime;  // real time in s of the last warning that freed memory
};
