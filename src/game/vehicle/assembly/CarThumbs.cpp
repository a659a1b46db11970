#include "game/vehicle/assembly/CarThumbs.h"
#include <map>
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/interface/Graphics.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Settings.h"
#include "game/profile/FavouritePreset.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "toolkit/assets/Assets.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor, KovraEngine::Vehicles::VehicleThumbnails;

static constexpr size_t maxInMemory = 10;  // thumbnails of 1.4 MB, or 5.6 MB if large; exceeded only while more are visible
static constexpr int drawingVersion = 31;  // increase this after each change of how cars are drawn

// What a thumbnail shows.
struct ThumbKey {
  std::string descriptor;  // serialised
  bool isLarge = false;    // has double resolution
  auto operator<=>(const ThumbKey&) const = default;
};

static std::string Folder() { return Files::DataFolder() + "/CarsThumbs/"; }
static std::string FilePath(const ThumbKey& key) {
  return Folder() + (key.isLarge ? "Large" : "") + FavouritePreset::CarThumbFilename(key.descriptor);
}

// ---- memory

struct CarPicture {
  Owned<Texture> texture;     // null if it couldn't be rendered
  int64_t lastUsedFrame = 0;  // frame of the last request
  bool isFlagged = false;     // removed first, unless it is requested again
};
static Static<std::map<ThumbKey, CarPicture>> pictures;

static std::set<const Texture*> VisibleTextures() {
  std::set<const Texture*> shown;
  for (Ref<RawImage> image : SceneObject::AllInScenes<RawImage>(engine::Inactive::Include))
    if (image->GetTexture()) shown.insert(image->GetTexture().Get());
  return shown;
}

// Removes thumbnails that aren't in use: first those flagged for removal, then the least recently requested ones.
void CarThumbs::UnloadOldThumbs() {
  constexpr size_t remaining = maxInMemory * 3 / 4;  // makes room for several new thumbnails at once
  if (pictures.size() <= maxInMemory) return;
  struct Candidate {
    bool isWanted;  // false if flagged for removal; such thumbnails are sorted to the front
    int64_t lastUsedFrame;
    ThumbKey key;
    auto operator<=>(const Candidate&) const = default;
  };
  const std::set<const Texture*> shown = VisibleTextures();
  std::vector<Candidate> candidates;
  for (auto& [key, picture] : pictures) {
    const bool isInUse = !picture.isFlagged && picture.lastUsedFrame >= Clock::frame;
    if (!isInUse && !shown.contains(picture.texture.get())) candidates.push_back({!picture.isFlagged, picture.lastUsedFrame, key});
  }
  std::ranges::sort(candidates);
  for (const Candidate& candidate : candidates) {
    if (pictures.size() <= remaining) return;
    pictures.erase(candidate.key);
  }
}

// Returns the picture, which has to be in memory, or a placeholder if it couldn't be rendered. Marks it as used in this frame, and
// makes room if there are too many others.
static CarThumbs::Thumb Use(const ThumbKey& key) {
  CarPicture& picture = pictures.at(key);
  picture.lastUsedFrame = Clock::frame;
  picture.isFlagged = false;
  const CarThumbs::Thumb texture = picture.texture ? picture.texture.get() : Assets::avatarMissingTexture();
  CarThumbs::UnloadOldThumbs();
  return texture;
}

static CarThumbs::Thumb StoreInMemory(const ThumbKey& key, Owned<Texture> texture) {
  CarPicture& picture = pictures[key];
  if (!picture.texture && texture) {  // a picture that is already there stays, since an image may show it
    picture.texture = KeepOnGpuOnly(std::move(texture));
    picture.texture->wrap = TextureWrap::Clamp;
  }
  return Use(key);
}

static CarThumbs::Thumb StoreInMemoryAndFile(const ThumbKey& key, Owned<Texture> texture) {
  if (texture && Display::IsOpen()) {  // without a display the picture is empty, and mustn't be stored in a file
    FileAsync::Run(
        [pixels = texture->pixels, width = texture->Width(), height = texture->Height(), path = FilePath(key)]() mutable {
          const Owned<Texture> copy = Texture::Create(width, height);
          copy->pixels = std::move(pixels);
          const std::vector<uint8_t> file = VehicleThumbnails::Encode(*copy);
          if (int64_t(file.size()) > VehicleThumbnails::LargestBrokenFile) Files::WriteAllBytes(path, file);
        });
  }
  return StoreInMemory(key, std::move(texture));
}

// ---- in the background

// Reads or renders one thumbnail after the other and passes each to the images that wait for it.
class CarThumbQueue : public MonoSingleton<CarThumbQueue>::Default {
 public:
  void Add(Ref<RawImage> image, const ThumbKey& key) {  // image: null to only prepare the thumbnail
    requests.push_back({image, key, !image});
    if (!routine) routine = StartRoutine(ProcessRequests());
  }
  void RemoveRequests(Ref<RawImage> image) {
    std::erase_if(requests, [&](const Request& request) { return request.image == image && !request.isOnlyPrepared; });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct Request {
    Ref<RawImage> image;
    ThumbKey key;
    bool isOnlyPrepared;  // true if the request never had an image; otherwise, a null image has been destroyed
  };

  void ForgetDestroyedImages() { RemoveRequests(/*image=*/nullptr); }

  // Compiles the shaders in advance. Software rendering uses other shaders for small pictures, so both sizes are prepared.
  Routine CompileShaders() {
    constexpr int garageSize = 60;  // size in pixels of the thumbnails in the garage's lists
    for (const int size : {VehicleThumbnails::ThumbnailSize, garageSize}) {
      VehicleThumbnails::CompileShaders(size);
      co_await NextFrame();
    }
  }

  Routine ProcessRequests() {
    if (!hasCompiledShaders && Display::IsOpen()) co_await CompileShaders();
    hasCompiledShaders = true;
    while (true) {
      ForgetDestroyedImages();
      if (requests.empty()) break;
      const ThumbKey key = requests.front().key;
      if (!pictures.contains(key)) {
        Routine fetch = Fetch(key);  // on a line of its own, as docs/engine.md explains
        co_await fetch;
      }
      ShowInImages(key);
      co_await NextFrame();
    }
    routine = nullptr;
  }

  Routine Fetch(ThumbKey key) {
    const std::string path = FilePath(key);
    if (VehicleThumbnails::ValidateFile(path)) {
      const auto file = FileAsync::ReadAllBytes(path);
      co_await file;
      Owned<Texture> stored = file->IsFailed() ? nullptr : Texture::Decode(file->Result());
      if (stored) {
        StoreInMemory(key, std::move(stored));
        co_return;
      }
    }
    // Software rendering of the double size would take too long.
    const int size = VehicleThumbnails::ThumbnailSize * (key.isLarge && Display::HasGpu() ? 2 : 1);
    Owned<Texture> rendered;
    Routine capture = VehicleThumbnails::CaptureFavouriteThumbAsync(VehicleDescriptor(key.descriptor), size, rendered);
    co_await capture;
    StoreInMemoryAndFile(key, std::move(rendered));
  }

  void ShowInImages(const ThumbKey& key) {
    const CarThumbs::Thumb texture = Use(key);
    for (const Request& request : requests) {
      if (request.key != key || !request.image) continue;
      request.image->SetTexture(texture);
      request.image->SetEnabled(true);
      request.image->SetAlpha(0);
      Tween::KillAll(request.image);
      Tween::Fade(request.image, 1, .25f)->SetEase(Ease::Linear)->SetUnscaled();
    }
    std::erase_if(requests, [&](const Request& request) { return request.key == key; });
  }

  std::vector<Request> requests;
  Ref<RunningRoutine> routine;
  bool hasCompiledShaders = false;
};

// ---- interface

static bool IsCarValidThumb(Row<DCar> car) { return car && car->inGame && car->rarity != eRarity::None; }

static ThumbKey KeyOf(Row<DCar> car, const VehicleDescriptor* look) {  // look: null or empty for the default one
  return {look && !look->IsEmpty() ? look->Serialize() : car->GetDefaultDescriptor()->Serialize()};
}
static ThumbKey LargeKeyOf(const VehicleDescriptor& look) { return {look.Serialize(), /*isLarge=*/true}; }

static const VehicleDescriptor* PlayerDescriptor(Row<DCar> car) {
  const auto ownedCar = car ? Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include) : nullptr;
  return ownedCar ? &ownedCar->CarCustomiseData() : nullptr;
}

static void ShowAs(Ref<RawImage> image, const std::optional<ThumbKey>& key) {  // without a key: a placeholder
  const Ref<CarThumbQueue> queue = CarThumbQueue::Instance();
  if (!queue) return;
  queue->RemoveRequests(image);
  const bool isLoaded = !key || pictures.contains(*key);
  image->SetEnabled(isLoaded);
  if (isLoaded) image->SetTexture(key ? Use(*key) : Assets::avatarMissingTexture());
  else queue->Add(image, *key);
}

static void PrepareAs(const ThumbKey& key) {
  const Ref<CarThumbQueue> queue = pictures.contains(key) ? nullptr : CarThumbQueue::Instance();
  if (queue) queue->Add(nullptr, key);
}

void CarThumbs::Show(Ref<RawImage> image, Row<DCar> car, const Descriptor* carVisuals) {
  ShowAs(image, IsCarValidThumb(car) ? std::optional(KeyOf(car, carVisuals)) : std::nullopt);
}
void CarThumbs::ShowPlayerCar(Ref<RawImage> image, Row<DCar> car) { Show(image, car, PlayerDescriptor(car)); }
void CarThumbs::ShowLarge(Ref<RawImage> image, const Descriptor& carVisuals) { ShowAs(image, LargeKeyOf(carVisuals)); }

void CarThumbs::PreparePlayerCar(Row<DCar> car) {
  if (IsCarValidThumb(car)) PrepareAs(KeyOf(car, PlayerDescriptor(car)));
}
void CarThumbs::PrepareLarge(const Descriptor& carVisuals) { PrepareAs(LargeKeyOf(carVisuals)); }

CarThumbs::Thumb CarThumbs::GetPlayerCarThumb(Row<DCar> car) { return GetSpecialCarThumb(car, PlayerDescriptor(car)); }
CarThumbs::Thumb CarThumbs::GetSpecialCarThumb(Row<DCar> car, const Descriptor* carVisuals) {
  if (!IsCarValidThumb(car)) return Assets::avatarMissingTexture();
  const ThumbKey key = KeyOf(car, carVisuals);
  if (pictures.contains(key)) return Use(key);
  const std::string path = FilePath(key);
  if (VehicleThumbnails::ValidateFile(path)) {
    try {
      if (auto stored = Texture::Decode(Files::ReadAllBytes(path))) return StoreInMemory(key, std::move(stored));
    } catch (const std::runtime_error& e) {
      LogError(std::string("CACHE: Loading car thumb failed: ") + e.what());
    }
  }
  return StoreInMemoryAndFile(key, VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor(key.descriptor)));
}

void CarThumbs::Add(const Descriptor& carVisuals, Owned<Texture> thumb) {
  if (thumb) StoreInMemoryAndFile({carVisuals.Serialize()}, std::move(thumb));
}
void CarThumbs::FlagCarThumbToUnload(Row<DCar> car) {
  if (!IsCarValidThumb(car)) return;
  const auto flag = [&](const Descriptor* look) {
    if (const auto found = pictures.find(KeyOf(car, look)); found != pictures.end()) found->second.isFlagged = true;
  };
  flag(/*look=*/nullptr);
  flag(PlayerDescriptor(car));
}
void CarThumbs::UnloadFlaggedThumbs() {
  const std::set<const Texture*> shown = VisibleTextures();
  std::erase_if(pictures, [&](const auto& entry) { return entry.second.isFlagged && !shown.contains(entry.second.texture.get()); });
}

int CarThumbs::LoadedCount() { return int(pictures.size()); }

void CarThumbs::DeleteAllCachedThumbs() { Files::Delete(Folder()); }
void CarThumbs::DeleteOutdatedThumbs() {
  static constexpr const char* versionKey = "CarThumbsDrawnAs";
  if (Settings::GetInt(versionKey) == drawingVersion) return;
  DeleteAllCachedThumbs();
  Settings::SetInt(versionKey, drawingVersion);
}
