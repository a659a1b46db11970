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

// Loads the resources packaged with the game, by folder and name, with a fallback for missing ones: pictures, materials, templates
// of the interface, and the timing of its animations. Also frees memory when the system runs low on it.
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

  // ---- textures
  // Widgets usually call LoadTextureAsync with their image, and UnloadResourcesTexture(image) when they no longer show it. Textures
  // are reference-counted: each loaded one has to be released, and is unloaded with its last reference. Fallbacks aren't counted;
  // releasing one is harmless, since textures that are still shown load themselves again.
  static TextureRef avatarMissingTexture();  // the fallback where no other is given
  static TextureRef LoadTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback = nullptr);
  // Loads the first of these textures that exists.
  static TextureRef LoadTexture(const ResourceFolder& folder, const std::vector<std::string>& names);
  // Starts to load a texture into an image, which stays hidden meanwhile if it is empty.
  static void LoadTextureAsync(const ResourceFolder& folder, const std::string& name, ImageRef image, TextureRef fallback = nullptr,
      const engine::Callback<>& onComplete = {});
  // Returns a routine that loads a texture; the caller has to start it.
  static engine::Routine LoadTextureAsync(
      ResourceFolder folder, std::string name, TextureRef fallback, engine::Callback<TextureRef> callback);
  static void UnloadResourcesTexture(TextureRef texture);  // releases one reference
  static void UnloadResourcesTexture(ImageRef image);      // releases the texture that the image shows, and clears the image
  static void UnloadAllResourceTexture();                  // releases one reference to each texture; those with more stay loaded

  // Avatars are requested again and again, so they stay loaded between two uses, although they are released like other textures.
  static TextureRef LoadAvatarTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback = nullptr);
  static void LoadAvatarTextureAsync(const ResourceFolder& folder, const std::string& name, ImageRef image,
      TextureRef fallback = nullptr, const engine::Callback<>& onComplete = {});
  static TextureRef LoadInBuiltAvatar(int index);  // from 1
  static void LoadInBuiltAvatarAsync(int index, ImageRef image);

  // Textures that stay loaded even without references.
  static void RegisterKeepTextureLoaded(TextureRef texture, bool keepLoaded);
  static void UnregisterAllKeepTextures();  // also sets the reference counts of all textures to 0

  static void OutputLog();  // logs the loaded textures, one per line

  // ---- materials
  static engine::Ref<engine::Material> LoadMaterial(const std::string& path);
  static engine::Ref<engine::Material> glowMaterial();  // brightens a picture within its outline; "_Glow" (0 to 1): how much

  // ---- templates of the interface (AssetsInterface.cpp). A template's path ends with the name of its class.
  static std::vector<UIScreenAsset> screenTemplatePaths();  // one per screen; the path is empty if its class doesn't exist
  static std::vector<UIPopupAsset> popupTemplatePaths();
  static std::string GetScreenPath(UIScreenType type);  // "" if there is none
  static bool HasTemplate(const std::string& path);
  // Returns null and logs an error if the template can't be instantiated.
  static engine::Ref<engine::SceneObject> MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent);
  template <class T>
  static engine::Ref<T> LoadAndInstantiate(const std::string& path, engine::Ref<engine::SceneObject> parent = nullptr) {
    engine::Ref<engine::SceneObject> instantiated = MakeTemplate(path, parent);
    engine::Ref<T> component = instantiated ? instantiated->Get<T>() : nullptr;
    if (instantiated && !component) instantiated->Destroy();  // the template lacks this component: nothing would ever hide it
    return component;
  }
  // Calls LoadAndInstantiate in the next frame, unless the application quits.
  template <class T>
  static void LoadAndInstantiateAsync(const std::string& path, const engine::Callback<engine::Ref<T>>& callback) {
    RunNextFrame([path, callback] { callback(LoadAndInstantiate<T>(path)); });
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

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static void RunNextFrame(std::function<void()> work);

  void OnLowMemory();
  std::optional<double> lastMemoryWarningTime;  // real time in s when a warning last made the game free memory
  int memoryWarningCount = 0;                   // number of warnings that made the game free memory
  bool FirstMemoryWarning = false;              // despite its name, true after every warning until the game ends
};
