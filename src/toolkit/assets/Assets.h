#pragma once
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

// Loads what is packaged with the game, by folder and name. What isn't there is shown as a fallback. Sprites are known by their
// names and cost nothing; a texture is counted: whoever got one gives it back with UnloadResourcesTexture, and it goes with the
// last of them.
class Assets : public MonoSingleton<Assets>::Default {
 public:
  using Texture = engine::Ref<engine::Texture>;
  using Widget = engine::Ref<engine::RawImage>;

  // ---- sprites
  static constexpr ResourceDirectory garageSpriteAtlas{"Garage/"};
  static inline const std::string iconMissingSprite = "icon/missing", carMissingSprite = "icon/car",
                                  carPartMissingSprite = "icon/wheel";
  static std::string GetSprite(const ResourceDirectory& atlas, const std::string& name, const std::string& fallback = "") {
    return LoadSprite(atlas, name, fallback);
  }
  static std::string LoadSprite(const ResourceDirectory& folder, const std::string& name, const std::string& fallback = "");
  static void LoadSpriteAsync(
      const ResourceDirectory& folder, const std::string& name, engine::Ref<engine::Image> image, const std::string& fallback = "");

  // ---- textures
  static Texture avatarMissingTexture();  // the last fallback; none of them is counted
  static Texture LoadTexture(const ResourceDirectory& folder, const std::string& name, Texture fallback = nullptr);
  static Texture LoadTexture(const ResourceDirectory& folder, const std::vector<std::string>& names);  // the first that is there
  // stays, see avatarWeight
  static Texture LoadAvatarTexture(const ResourceDirectory& folder, const std::string& name, Texture fallback = nullptr);
  static Texture LoadInBuiltAvatar(int index);  // from 1
  static engine::Routine LoadTextureAsync(
      ResourceDirectory folder, std::string name, Texture fallback, engine::Callback<Texture> callback);
  static void LoadTextureAsync(const ResourceDirectory& folder, const std::string& name, Widget image, Texture fallback = nullptr,
      const engine::Callback<>& onComplete = {});
  static void LoadAvatarTextureAsync(const ResourceDirectory& folder, const std::string& name, Widget image,
      Texture fallback = nullptr, const engine::Callback<>& onComplete = {});
  static void LoadInBuiltAvatarAsync(int index, Widget image);
  static void UnloadResourcesTexture(Texture texture);                      // gives back one
  static void UnloadResourcesTexture(Widget image);                         // the one that it shows, and empties it
  static void UnloadAllResourceTexture();                                   // one of each
  static void RegisterKeepTextureLoaded(Texture texture, bool keepLoaded);  // whatever its count
  static void UnregisterAllKeepTextures();                                  // forgets the counts too
  static void OutputLog();
  static engine::Ref<engine::Material> LoadMaterial(const std::string& path);

  // ---- memory
  static bool HasApplicationHadMemoryWarning() { return IsInstantiated() && _Instance()->FirstMemoryWarning; }

  // ---- what the interface is made from. A template's path ends with the name of its class.
  static std::vector<UIScreenAsset> screenTemplatePaths();  // one for each screen; without a path if its class isn't there
  static std::vector<UIPopupAsset> popupTemplatePaths();
  static std::string GetScreenPath(UIScreenType type);  // "" when there is none
  static bool HasTemplate(const std::string& path);
  // None, with a line in the log, when it can't be made.
  static engine::Ref<engine::SceneObject> MakeTemplate(const std::string& path, engine::Ref<engine::SceneObject> parent);
  template <class T>
  static engine::Ref<T> LoadAndInstantiate(const std::string& path, engine::Ref<engine::SceneObject> parent = nullptr) {
    engine::Ref<engine::SceneObject> made = MakeTemplate(path, parent);
    engine::Ref<T> part = made ? made->Get<T>() : nullptr;
    if (made && !part) made->Destroy();  // something else, that nobody would ever hide
    return part;
  }
  // The same in a later frame; without Assets never.
  template <class T>
  static void LoadAndInstantiateAsync(const std::string& path, const engine::Callback<engine::Ref<T>>& callback) {
    auto make = [path, callback] { callback(LoadAndInstantiate<T>(path)); };
    if (engine::Ref<Assets> me = Instance()) me->StartRoutine(InALaterFrame(make));
  }

  static const AnimationDefinition& popupOpenAnimation() { return AnimationDefinition::Get("popupOpen"); }
  static const AnimationDefinition& popupCloseAnimation() { return AnimationDefinition::Get("popupClose"); }
  static const AnimationDefinition& popupBgFadeAnimation() { return AnimationDefinition::Get("popupBgFade"); }
  static const AnimationDefinition& buttonDownAnimation() { return AnimationDefinition::Get("buttonDown"); }
  static const AnimationDefinition& buttonUpAnimation() { return AnimationDefinition::Get("buttonUp"); }
  static engine::Ref<engine::Material> glowMaterial();  // light over a picture's own shape, as strong as its "_Glow"

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  static engine::Routine InALaterFrame(std::function<void()> work);
  // Avatars are asked for again and again: one that was shown stays until it was given back this often.
  static constexpr int avatarWeight = 147;
  static constexpr float timeBetweenToClearMemory = 10;  // s, longer each time
  static Texture Counted(Texture texture, int weight, Texture fallback);
  static void LoadInto(const ResourceDirectory& folder, const std::string& name, Widget image, Texture fallback,
      const engine::Callback<>& onComplete, int weight);
  static engine::Routine LoadIntoRoutine(
      std::string path, Widget image, Texture fallback, engine::Callback<> onComplete, int weight);
  void OnLowMemory();

  static engine::Static<std::vector<std::pair<Texture, int>>> ReferenceCount;  // above 0
  static engine::Static<std::vector<Texture>> keepLoadedTextures;
  double lastMemoryWarningTime = 0;  // s of real time; 0: none yet
  int memoryWarningCount = 0;
  bool FirstMemoryWarning = false;
};
