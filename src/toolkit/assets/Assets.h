#pragma once
#include <functional>
#include <optional>
#include <string>
#include <utility>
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

// Loads the resources packaged with the game, by folder and name, with a fallback for missing ones. Sprites are known by their
// names and cost nothing. Textures are reference-counted: each loaded texture has to be released with UnloadResourcesTexture, and
// is unloaded with its last reference.
class Assets : public MonoSingleton<Assets>::Default {
 public:
  using Texture = engine::Ref<engine::Texture>;
  using ImageRef = engine::Ref<engine::RawImage>;

  // ---- sprites
  static constexpr ResourceDirectory garageSpriteAtlas{"Garage/"};
  static inline const std::string iconMissingSprite = "icon/missing";
  static inline const std::string carMissingSprite = "icon/car";
  static inline const std::string carPartMissingSprite = "icon/wheel";
  static std::string GetSprite(const ResourceDirectory& atlas, const std::string& name, const std::string& fallback = "") {
    return LoadSprite(atlas, name, fallback);
  }
  static std::string LoadSprite(const ResourceDirectory& folder, const std::string& name, const std::string& fallback = "");
  static void LoadSpriteAsync(
      const ResourceDirectory& folder, const std::string& name, engine::Ref<engine::Image> image, const std::string& fallback = "");

  // ---- textures
  static Texture avatarMissingTexture();  // shown where no other fallback is given; fallbacks aren't reference-counted
  static Texture LoadTexture(const ResourceDirectory& folder, const std::string& name, Texture fallback = nullptr);
  static Texture LoadTexture(const ResourceDirectory& folder, const std::vector<std::string>& names);  // the first that exists
  // The texture stays loaded for longer, see avatarReferences.
  static Texture LoadAvatarTexture(const ResourceDirectory& folder, const std::string& name, Texture fallback = nullptr);
  static Texture LoadInBuiltAvatar(int index);  // from 1
  static engine::Routine LoadTextureAsync(
      ResourceDirectory folder, std::string name, Texture fallback, engine::Callback<Texture> callback);
  static void LoadTextureAsync(const ResourceDirectory& folder, const std::string& name, ImageRef image, Texture fallback = nullptr,
      const engine::Callback<>& onComplete = {});
  static void LoadAvatarTextureAsync(const ResourceDirectory& folder, const std::string& name, ImageRef image,
      Texture fallback = nullptr, const engine::Callback<>& onComplete = {});
  static void LoadInBuiltAvatarAsync(int index, ImageRef image);
  static void UnloadResourcesTexture(Texture texture);  // releases one reference
  static void UnloadResourcesTexture(ImageRef image);   // releases the texture that the image shows, and clears the image
  static void UnloadAllResourceTexture();               // releases one reference to each texture
  static void RegisterKeepTextureLoaded(Texture texture, bool keepLoaded);  // keeps it loaded without references, too
  static void UnregisterAllKeepTextures();                                  // and resets all reference counts
  static void OutputLog();
  static engine::Ref<engine::Material> LoadMaterial(const std::string& path);

  // ---- memory
  static bool HasApplicationHadMemoryWarning() { return IsInstantiated() && _Instance()->FirstMemoryWarning; }

  // ---- templates of the interface. A template's path ends with the name of its class.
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
  // Does the same in the next frame. Without an Assets instance it never calls back.
  template <class T>
  static void LoadAndInstantiateAsync(const std::string& path, const engine::Callback<engine::Ref<T>>& callback) {
    auto make = [path, callback] { callback(LoadAndInstantiate<T>(path)); };
    if (engine::Ref<Assets> instance = Instance()) instance->StartRoutine(RunNextFrame(make));
  }

  static const AnimationDefinition& popupOpenAnimation() { return AnimationDefinition::Get("popupOpen"); }
  static const AnimationDefinition& popupCloseAnimation() { return AnimationDefinition::Get("popupClose"); }
  static const AnimationDefinition& popupBgFadeAnimation() { return AnimationDefinition::Get("popupBgFade"); }
  static const AnimationDefinition& buttonDownAnimation() { return AnimationDefinition::Get("buttonDown"); }
  static const AnimationDefinition& buttonUpAnimation() { return AnimationDefinition::Get("buttonUp"); }
  static engine::Ref<engine::Material> glowMaterial();  // adds light within the picture's own shape, as strong as its "_Glow"

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static engine::Routine RunNextFrame(std::function<void()> work);
  // References that each load of an avatar adds, although a release removes only one: avatars are requested again and again, and so
  // stay loaded between two uses.
  static constexpr int avatarReferences = 147;
  static constexpr float timeBetweenToClearMemory = 10;  // s; the interval grows with each warning
  static Texture AddReferences(Texture texture, int references, Texture fallback);
  static void LoadInto(const ResourceDirectory& folder, const std::string& name, ImageRef image, Texture fallback,
      const engine::Callback<>& onComplete, int references);
  static engine::Routine LoadIntoRoutine(
      std::string path, ImageRef image, Texture fallback, engine::Callback<> onComplete, int references);
  void OnLowMemory();

  static engine::Static<std::vector<std::pair<Texture, int>>> ReferenceCount;  // counts are above 0
  static engine::Static<std::vector<Texture>> keepLoadedTextures;
  std::optional<double> lastMemoryWarningTime;  // s of real time when a warning last cleared the memory
  int memoryWarningCount = 0;                   // number of these warnings
  bool FirstMemoryWarning = false;              // there has been a warning in this run
};
