#include "toolkit/assets/Assets.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/device/Device.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Material.h"
#include "engine/storage/Resources.h"

using namespace engine;
using TextureRef = Ref<Texture>;

REGISTER(Assets);

Static<std::vector<std::pair<TextureRef, int>>> Assets::ReferenceCount;
Static<std::vector<TextureRef>> Assets::keepLoadedTextures;

void Assets::OnAwake() {
  object->KeepAcrossScenes();
  Device::LowMemory.Add<&Assets::OnLowMemory>(this);
}

// ---- sprites

std::string Assets::LoadSprite(const ResourceDirectory& folder, const std::string& name, const std::string& fallback) {
  if (!name.empty() && Sprites::Find(folder + name)) return folder + name;
  return fallback.empty() ? iconMissingSprite : fallback;
}
void Assets::LoadSpriteAsync(
    const ResourceDirectory& folder, const std::string& name, Ref<Image> image, const std::string& fallback) {
  // The sprite is painted when it is first shown, so there is nothing to wait for.
  if (image) image->SetSprite(LoadSprite(folder, name, fallback));
}

// ---- textures

TextureRef Assets::avatarMissingTexture() {
  return Resources::Load<engine::Texture>(ResourceDirectory::uiPlayerAvatars + "Missing");
}

TextureRef Assets::AddReferences(TextureRef texture, int references, TextureRef fallback) {
  if (!texture) return fallback ? fallback : avatarMissingTexture();
  auto found = std::ranges::find(ReferenceCount, texture, &std::pair<TextureRef, int>::first);
  if (found == ReferenceCount.end()) ReferenceCount.push_back({texture, references});
  else found->second += references;
  return texture;
}

static TextureRef Find(const ResourceDirectory& folder, const std::string& name) {
  return name.empty() ? nullptr : Resources::Load<Texture>(folder + name);
}

TextureRef Assets::LoadTexture(const ResourceDirectory& folder, const std::string& name, TextureRef fallback) {
  return AddReferences(Find(folder, name), /*references=*/1, fallback);
}
TextureRef Assets::LoadAvatarTexture(const ResourceDirectory& folder, const std::string& name, TextureRef fallback) {
  return AddReferences(Find(folder, name), avatarReferences, fallback);
}
TextureRef Assets::LoadTexture(const ResourceDirectory& folder, const std::vector<std::string>& names) {
  for (const std::string& name : names)
    if (!name.empty() && Resources::CanLoad<engine::Texture>(folder + name)) return LoadTexture(folder, name);
  return avatarMissingTexture();
}

static std::string AvatarName(int index) {
  const int number = std::max(index - 1, 0);  // the index is 0 until the player has chosen an avatar
  return "Avatar_" + std::string(number < 10 ? "0" : "") + std::to_string(number);
}
TextureRef Assets::LoadInBuiltAvatar(int index) { return LoadAvatarTexture(ResourceDirectory::uiPlayerAvatars, AvatarName(index)); }
void Assets::LoadInBuiltAvatarAsync(int index, ImageRef image) {
  LoadAvatarTextureAsync(ResourceDirectory::uiPlayerAvatars, AvatarName(index), image);
}

Routine Assets::LoadTextureAsync(ResourceDirectory folder, std::string name, TextureRef fallback, Callback<TextureRef> callback) {
  TextureRef loaded;
  if (!name.empty()) {
    const auto request = Resources::LoadAsync<engine::Texture>(folder + name);
    co_await request;
    loaded = request->Result();
  }
  callback(AddReferences(loaded, /*references=*/1, fallback));
}

void Assets::LoadTextureAsync(
    const ResourceDirectory& folder, const std::string& name, ImageRef image, TextureRef fallback, const Callback<>& onComplete) {
  LoadInto(folder, name, image, fallback, onComplete, /*references=*/1);
}
void Assets::LoadAvatarTextureAsync(
    const ResourceDirectory& folder, const std::string& name, ImageRef image, TextureRef fallback, const Callback<>& onComplete) {
  LoadInto(folder, name, image, fallback, onComplete, avatarReferences);
}

void Assets::LoadInto(const ResourceDirectory& folder, const std::string& name, ImageRef image, TextureRef fallback,
    const Callback<>& onComplete, int references) {
  const std::string path = name.empty() ? "" : folder + name;
  if (Ref<Assets> instance = Instance()) instance->StartRoutine(LoadIntoRoutine(path, image, fallback, onComplete, references));
}

Routine Assets::LoadIntoRoutine(std::string path, ImageRef image, TextureRef fallback, Callback<> onComplete, int references) {
  TextureRef loaded;
  const bool isEmpty = image && !image->GetTexture() && image->IsEnabled();
  if (isEmpty) image->SetEnabled(false);  // until it has its texture: otherwise it would be a white box
  if (!path.empty() && image) {
    const auto request = Resources::LoadAsync<engine::Texture>(path);
    co_await request;
    loaded = request->Result();
  }
  if (image && isEmpty) image->SetEnabled(true);
  // A destroyed widget gets no reference, since nothing would ever release it.
  if (image) image->SetTexture(AddReferences(loaded, references, fallback));
  onComplete();
}

void Assets::UnloadResourcesTexture(TextureRef texture) {
  if (!texture) return;
  auto found = std::ranges::find(ReferenceCount, texture, &std::pair<TextureRef, int>::first);
  if (found != ReferenceCount.end()) {
    --found->second;
    if (found->second > 0) return;
    ReferenceCount.erase(found);
  }
  if (std::ranges::find(keepLoadedTextures, texture) == keepLoadedTextures.end()) Resources::Unload(texture);
}
void Assets::UnloadResourcesTexture(ImageRef image) {
  if (!image) return;
  const TextureRef texture = image->GetTexture();
  image->SetTexture(nullptr);
  UnloadResourcesTexture(texture);
}

void Assets::UnloadAllResourceTexture() {
  const std::vector<std::pair<TextureRef, int>> counts = ReferenceCount;
  for (auto& [texture, count] : counts) UnloadResourcesTexture(texture);
}

void Assets::RegisterKeepTextureLoaded(TextureRef texture, bool keepLoaded) {
  std::erase(static_cast<std::vector<TextureRef>&>(keepLoadedTextures), texture);
  if (keepLoaded && texture) keepLoadedTextures.push_back(texture);
}
void Assets::UnregisterAllKeepTextures() {
  keepLoadedTextures.clear();
  ReferenceCount.clear();
}

void Assets::OutputLog() {
  for (auto& texture : keepLoadedTextures)
    if (texture) LogInfo("Texture loaded: [" + texture->name + "]");
  for (auto& [texture, count] : ReferenceCount)
    if (texture) LogInfo("Ref: Texture loaded: [" + texture->name + "] refs:[" + std::to_string(count) + "]");
}

Ref<Material> Assets::LoadMaterial(const std::string& path) { return Resources::Load<Material>(path); }

// ---- the rest

Routine Assets::RunNextFrame(std::function<void()> work) {
  co_await NextFrame();
  work();
}

void Assets::OnLowMemory() {
  LogWarning(FirstMemoryWarning ? "Low memory event" : "First low memory event");
  FirstMemoryWarning = true;
  const float interval = timeBetweenToClearMemory * float(memoryWarningCount);
  const bool wasJustCleared = lastMemoryWarningTime && Clock::realTime <= *lastMemoryWarningTime + interval;
  if (wasJustCleared) return;
  LogInfo("Clearing Memory.");
  ++memoryWarningCount;
  Resources::UnloadUnused();
  lastMemoryWarningTime = Clock::realTime;
}
