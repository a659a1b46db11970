/*
 * Loads textures, sprites and materials by folder and name, and counts references to textures so
 * that one can be unloaded when its last user lets go. A successful texture load adds to
 * ReferenceCount, and UnloadResourcesTexture takes one reference away; a fallback is handed out
 * without being counted. Textures in keepLoadedTextures stay loaded even when their count runs
 * out. Loads into an image run as routines on the manager's instance. Low-memory events free
 * unused resources, at intervals that grow with each clearing.
 */
#include "toolkit/assets/Assets.h"
#include <algorithm>
#include <utility>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/device/Device.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Material.h"
#include "engine/storage/Resources.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;
using TextureRef = Assets::TextureRef;

REGISTER(Assets);

void Assets::OnAwake() {
  object->KeepAcrossScenes();
  Device::LowMemory.Add<&Assets::OnLowMemory>(this);
}

void Assets::OnLowMemory() {
  LogWarning(FirstMemoryWarning ? "Low memory event" : "First low memory event");
  FirstMemoryWarning = true;

  constexpr float timeBetweenToClearMemory = 10;  // s; each clearing makes the minimum interval longer by this
  const float minInterval = timeBetweenToClearMemory * float(memoryWarningCount);
  // As long as no clearing time is set, the event gets through. With a count of 3, events up to 30
  // s after the last clearing are ignored; they leave the time as it is, so a steady stream of
  // them can't put off the next clearing for ever.
  const bool wasJustCleared = lastMemoryWarningTime && Clock::realTime <= *lastMemoryWarningTime + minInterval;
  if (wasJustCleared) return;

  LogInfo("Clearing Memory.");
  ++memoryWarningCount;
  Resources::UnloadUnused();
  lastMemoryWarningTime = Clock::realTime;
}

// ---- sprites and materials

std::string Assets::LoadSprite(const ResourceFolder& folder, const std::string& name, const std::string& fallback) {
  // The result is the sprite's path, not the sprite. Only the requested one is looked up; a
  // fallback is returned unchecked.
  if (!name.empty() && Sprites::Find(folder + name)) return folder + name;
  return fallback.empty() ? iconMissingSprite : fallback;
}

Ref<Material> Assets::LoadMaterial(const std::string& path) { return Resources::Load<Material>(path); }

// ---- references to textures

struct CountedTexture {
  TextureRef texture;
  int references;  // above 0
};
static Static<std::vector<CountedTexture>> ReferenceCount;  // all counted textures
static Static<std::vector<TextureRef>> keepLoadedTextures;

// The iterator points into a vector, so it must not be used after an element has been added or
// erased.
static auto FindCounted(TextureRef texture) { return std::ranges::find(ReferenceCount, texture, &CountedTexture::texture); }

static void AddReferences(TextureRef texture, int references) {
  const auto found = FindCounted(texture);
  if (found == ReferenceCount.end()) ReferenceCount.push_back({texture, references});
  else found->references += references;
}

void Assets::UnloadResourcesTexture(TextureRef texture) {
  if (!texture) return;
  const auto found = FindCounted(texture);
  if (found != ReferenceCount.end()) {
    // With 2 references, the first release leaves 1 and returns; the second erases the entry and
    // goes on to the unloading. A texture that was never counted gets there at its first release.
    --found->references;
    if (found->references > 0) return;
    ReferenceCount.erase(found);
  }
  const bool staysLoaded = std::ranges::find(keepLoadedTextures, texture) != keepLoadedTextures.end();
  if (!staysLoaded) Resources::Unload(texture);
}
void Assets::UnloadResourcesTexture(ImageRef image) {
  if (!image) return;
  const TextureRef texture = image->GetTexture();
  // The image lets go before the release, so that it doesn't go on holding a texture that is about
  // to be unloaded.
  image->SetTexture(nullptr);
  UnloadResourcesTexture(texture);
}
void Assets::UnloadAllResourceTexture() {
  const std::vector<CountedTexture> all = ReferenceCount;  // a copy, since each release can remove an element
  for (const CountedTexture& counted : all) UnloadResourcesTexture(counted.texture);
}

void Assets::RegisterKeepTextureLoaded(TextureRef texture, bool keepLoaded) {
  // Erasing first keeps a texture from being listed twice, and is all that keepLoaded = false
  // needs.
  std::erase(keepLoadedTextures, texture);
  if (keepLoaded && texture) keepLoadedTextures.push_back(texture);
}
// Drops the counts along with the list, but unloads nothing. The next release of such a texture
// finds no entry, and so unloads it at once.
void Assets::UnregisterAllKeepTextures() {
  keepLoadedTextures.clear();
  ReferenceCount.clear();
}

// ---- loading textures

TextureRef Assets::avatarMissingTexture() { return Resources::Load<Texture>(ResourceDirectory::uiPlayerAvatars + "Missing"); }

// Adds references to a loaded texture, and returns it. If it is null, returns a fallback.
static TextureRef CountOrReplace(TextureRef loaded, int references, TextureRef fallback) {
  if (!loaded) return fallback ? fallback : Assets::avatarMissingTexture();
  AddReferences(loaded, references);
  return loaded;
}

static TextureRef LoadCounted(const ResourceFolder& folder, const std::string& name, int references, TextureRef fallback) {
  const TextureRef loaded = name.empty() ? nullptr : Resources::Load<Texture>(folder + name);
  return CountOrReplace(loaded, references, fallback);
}

TextureRef Assets::LoadTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback) {
  return LoadCounted(folder, name, /*references=*/1, fallback);
}

// The parameters are taken by value because the routine goes on after its caller has returned;
// references could dangle across the co_await.
Routine Assets::LoadTextureAsync(ResourceFolder folder, std::string name, TextureRef fallback, Callback<TextureRef> callback) {
  TextureRef loaded;
  if (!name.empty()) {
    const auto request = Resources::LoadAsync<Texture>(folder + name);
    co_await request;
    loaded = request->Result();
  }
  callback(CountOrReplace(loaded, /*references=*/1, fallback));
}

static Routine LoadInto(Ref<RawImage> image, std::string path, int references, TextureRef fallback, Callback<> onComplete) {
  const bool isWhiteBox = image && !image->GetTexture() && image->IsEnabled();  // an image without a texture is drawn white
  // Only an image that was enabled and empty is hidden during the load. One that was already
  // disabled is left so, since the same flag decides whether it is enabled again below.
  if (isWhiteBox) image->SetEnabled(false);
  TextureRef loaded;
  if (!path.empty() && image) {
    const auto request = Resources::LoadAsync<Texture>(path);
    co_await request;
    loaded = request->Result();
  }
  if (image) {  // if the image has been destroyed, nothing would ever release the texture
    if (isWhiteBox) image->SetEnabled(true);
    image->SetTexture(CountOrReplace(loaded, references, fallback));
  }
  // Also reached if the image is gone or no texture was found, so callers can't take it as a sign
  // of success.
  onComplete();
}

void Assets::LoadTextureAsync(
    const ResourceFolder& folder, const std::string& name, ImageRef image, TextureRef fallback, const Callback<>& onComplete) {
  const std::string path = name.empty() ? "" : folder + name;
  // Without an instance nothing is started, and onComplete isn't called.
  if (const auto instance = Instance()) instance->StartRoutine(LoadInto(image, path, /*references=*/1, fallback, onComplete));
}

// ---- avatars

// Each load of an avatar adds this many references, but each release removes only one. So avatars stay loaded. The number only has
// to be large.
static constexpr int avatarReferences = 147;

static std::string AvatarName(int index) {
  // Index 5 gives the number 4; 0 and 1 both give 0, the first avatar.
  const int number = std::max(index - 1, 0);  // indices begin with 1; the index is 0 until the player has chosen an avatar
  return "Avatar_" + StringHelpers::TwoDigits(number);
}

// Loading the same avatar twice leaves 294 references, and a release brings that down to 293.
TextureRef Assets::LoadAvatarTexture(const ResourceFolder& folder, const std::string& name, TextureRef fallback) {
  return LoadCounted(folder, name, avatarReferences, fallback);
}
TextureRef Assets::LoadInBuiltAvatar(int index) { return LoadAvatarTexture(ResourceDirectory::uiPlayerAvatars, AvatarName(index)); }

// ---- not called by the game yet

void Assets::LoadSpriteAsync(const ResourceFolder& folder, const std::string& name, Ref<Image> image, const std::string& fallback) {
  // The sprite is painted when it is first shown, so there is nothing to wait for.
  if (image) image->SetSprite(LoadSprite(folder, name, fallback));
}

// Tries the names in the order given; the first that can be loaded is counted once, and the rest
// are ignored.
TextureRef Assets::LoadTexture(const ResourceFolder& folder, const std::vector<std::string>& names) {
  for (const std::string& name : names)
    if (!name.empty() && Resources::CanLoad<Texture>(folder + name)) return LoadTexture(folder, name);
  return avatarMissingTexture();
}

void Assets::LoadAvatarTextureAsync(
    const ResourceFolder& folder, const std::string& name, ImageRef image, TextureRef fallback, const Callback<>& onComplete) {
  const std::string path = name.empty() ? "" : folder + name;
  // Takes the same path as LoadTextureAsync with an image, apart from the number of references.
  if (const auto instance = Instance()) instance->StartRoutine(LoadInto(image, path, avatarReferences, fallback, onComplete));
}
void Assets::LoadInBuiltAvatarAsync(int index, ImageRef image) {
  LoadAvatarTextureAsync(ResourceDirectory::uiPlayerAvatars, AvatarName(index), image);
}

void Assets::OutputLog() {
  for (auto& texture : keepLoadedTextures)
    if (texture) LogInfo("Texture loaded: [" + texture->name + "]");
  for (auto& [texture, references] : ReferenceCount)
    if (texture) LogInfo("Ref: Texture loaded: [" + texture->name + "] refs:[" + std::to_string(references) + "]");
}

// The work is a parameter of the routine itself, so it is still there a frame later, when the
// caller's own function object may be gone.
static Routine WaitAndRun(std::function<void()> work) {
  co_await NextFrame();
  work();
}
void Assets::RunNextFrame(std::function<void()> work) {
  // The work is dropped if there is no instance to run it.
  if (const auto instance = Instance()) instance->StartRoutine(WaitAndRun(std::move(work)));
}
