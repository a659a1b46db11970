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

static constexpr size_t maxInMemory = 10;  // 1.4 MB each; exceeded only while more are visible
static constexpr int drawingVersion = 30;  // increase this after each change of how cars are drawn

static std::string Folder() { return Files::DataFolder() + "/CarsThumbs/"; }
static const std::string largePrefix = "large ";  // prefix of the keys of thumbnails with double resolution
static std::string DescriptorOfKey(const std::string& key) {
  return key.starts_with(largePrefix) ? key.substr(largePrefix.size()) : key;
}
static std::string FilePath(const std::string& key) {
  return Folder() + (key.starts_with(largePrefix) ? "Large" : "") + FavouritePreset::CarThumbFilename(DescriptorOfKey(key));
}

// ---- memory

struct CarPicture {
  Owned<Texture> texture;     // null if it couldn't be rendered
  int64_t lastUsedFrame = 0;  // frame of the last request
  bool isFlagged = false;     // removed first, unless it is requested again
};
static Static<std::map<std::string, CarPicture>> pictures;  // by serialised descriptor

static std::set<const Texture*> VisibleTextures() {
  std::set<const Texture*> shown;
  for (Ref<RawImage> image : SceneObject::AllInScenes<RawImage>(engine::Inactive::Include))
    if (image->GetTexture()) shown.insert(image->GetTexture().Get());
  return shown;
}

// Removes flagged ones first, then the least recently requested ones.
void CarThumbs::UnloadOldThumbs() {
  if (pictures.size() <= maxInMemory) return;
  struct Candidate {
    bool isKept;  // sorts flagged ones to the front
    int64_t lastUsedFrame;
    std::string key;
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
    if (pictures.size() <= maxInMemory * 3 / 4) return;
    pictures.erase(candidate.key);
  }
}

// Returns the picture from memory, or a placeholder. Marks it as used in this frame.
static CarThumbs::Thumb Use(const std::string& key) {
  CarPicture& picture = pictures[key];
  picture.lastUsedFrame = Clock::frame;
  picture.isFlagged = false;
  const CarThumbs::Thumb thumb = picture.texture ? picture.texture.get() : Assets::avatarMissingTexture();
  CarThumbs::UnloadOldThumbs();
  return thumb;
}

static CarThumbs::Thumb Store(const std::string& key, Owned<Texture> texture) {
  CarPicture& picture = pictures[key];
  if (!picture.texture && texture) {
    picture.texture = KeepOnGpuOnly(std::move(texture));
    picture.texture->wrap = TextureWrap::Clamp;
  }
  return Use(key);
}

static CarThumbs::Thumb StoreAndSave(const std::string& key, Owned<Texture> thumb) {
  if (thumb && Display::IsOpen()) {  // without a display the picture is empty, and mustn't be kept
    FileAsync::Run([pixels = thumb->pixels, width = thumb->Width(), height = thumb->Height(), path = FilePath(key)]() mutable {
      const Owned<Texture> copy = Texture::Create(width, height);
      copy->pixels = std::move(pixels);
      const std::vector<uint8_t> file = VehicleThumbnails::Encode(*copy);
      if (int64_t(file.size()) > VehicleThumbnails::LargestBrokenFile) Files::WriteAllBytes(path, file);
    });
  }
  return Store(key, std::move(thumb));
}

// ---- in the background

// Reads or renders one thumbnail after the other and passes each to the images that wait for it.
class CarThumbQueue : public MonoSingleton<CarThumbQueue>::Default {
 public:
  void Add(Ref<RawImage> image, const std::string& key) {
    requests.push_back({image, key, !image});
    if (!routine) routine = StartRoutine(ProcessRequests());
  }
  void RemoveRequests(Ref<RawImage> image) {
    std::erase_if(
        requests, [&](const Request& request) { return !request.isOnlyPrepared && (!request.image || request.image == image); });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct Request {
    Ref<RawImage> image;  // null if it is only prepared
    std::string key;
    bool isOnlyPrepared;
  };

  Routine ProcessRequests() {
    // Software rendering compiles shaders separately for small sizes such as the second one, which the garage uses.
    for (const int size : {VehicleThumbnails::ThumbnailSize, 60}) {
      if (!isPrepared && Display::IsOpen()) {
        VehicleThumbnails::Prepare(size);
        co_await NextFrame();
      }
    }
    isPrepared = true;
    while (true) {
      RemoveRequests(nullptr);
      if (requests.empty()) break;
      const std::string key = requests.front().key;
      if (!pictures.contains(key)) {
        Routine fetch = Fetch(key);
        co_await fetch;
      }
      ShowInImages(key);
      co_await NextFrame();
    }
    routine = nullptr;
  }

  Routine Fetch(std::string key) {
    const std::string path = FilePath(key);
    if (!VehicleThumbnails::DeleteIfBroken(path)) {
      const auto file = FileAsync::ReadAllBytes(path);
      co_await file;
      Owned<Texture> cached = file->IsFailed() ? nullptr : Texture::Decode(file->Result());
      if (cached) {
        Store(key, std::move(cached));
        co_return;
      }
    }
    const int size = VehicleThumbnails::ThumbnailSize * (key.starts_with(largePrefix) && Display::HasGpu() ? 2 : 1);
    Owned<Texture> captured;
    Routine capture = VehicleThumbnails::CaptureFavouriteThumbAsync(VehicleDescriptor(DescriptorOfKey(key)), size, captured);
    co_await capture;
    StoreAndSave(key, std::move(captured));
  }

  void ShowInImages(const std::string& key) {
    const CarThumbs::Thumb thumb = Use(key);
    for (const Request& request : requests) {
      if (request.key != key || !request.image) continue;
      request.image->SetTexture(thumb);
      request.image->SetEnabled(true);
      request.image->SetAlpha(0);
      Tween::KillAll(request.image);
      Tween::Fade(request.image, 1, .25f)->SetEase(Ease::Linear)->SetUnscaled();
    }
    std::erase_if(requests, [&](const Request& request) { return request.key == key; });
  }

  std::vector<Request> requests;
  Ref<RunningRoutine> routine;
  bool isPrepared = false;
};

// ---- interface

static bool IsCarValidThumb(Row<DCar> car) { return car && car->inGame && car->rarity != eRarity::None; }
static std::string SerializedDescriptor(Row<DCar> car, const VehicleDescriptor* descriptor) {
  return descriptor && !descriptor->IsEmpty() ? descriptor->Serialize() : car->GetDefaultDescriptor()->Serialize();
}
static const VehicleDescriptor* PlayerDescriptor(Row<DCar> car) {
  const auto ownedCar = car ? Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include) : nullptr;
  return ownedCar ? &ownedCar->CarCustomiseData() : nullptr;
}

static void ShowAs(Ref<RawImage> image, const std::string& key) {
  const Ref<CarThumbQueue> queue = CarThumbQueue::Instance();
  if (!queue) return;
  queue->RemoveRequests(image);
  const bool isLoaded = key.empty() || pictures.contains(key);
  image->SetEnabled(isLoaded);
  if (isLoaded) image->SetTexture(key.empty() ? Assets::avatarMissingTexture() : Use(key));
  else queue->Add(image, key);
}
void CarThumbs::Show(Ref<RawImage> image, Row<DCar> car, const Descriptor* carVisuals) {
  ShowAs(image, IsCarValidThumb(car) ? SerializedDescriptor(car, carVisuals) : "");
}
void CarThumbs::ShowLarge(Ref<RawImage> image, const Descriptor& carVisuals) {
  ShowAs(image, largePrefix + carVisuals.Serialize());
}
static void PrepareAs(const std::string& key) {
  const Ref<CarThumbQueue> queue = pictures.contains(key) ? nullptr : CarThumbQueue::Instance();
  if (queue) queue->Add(nullptr, key);
}
void CarThumbs::PrepareLarge(const Descriptor& carVisuals) { PrepareAs(largePrefix + carVisuals.Serialize()); }
void CarThumbs::PreparePlayerCar(Row<DCar> car) {
  if (IsCarValidThumb(car)) PrepareAs(SerializedDescriptor(car, PlayerDescriptor(car)));
}
void CarThumbs::ShowPlayerCar(Ref<RawImage> image, Row<DCar> car) { Show(image, car, PlayerDescriptor(car)); }

CarThumbs::Thumb CarThumbs::GetSpecialCarThumb(Row<DCar> car, const Descriptor* carVisuals) {
  if (!IsCarValidThumb(car)) return Assets::avatarMissingTexture();
  const std::string key = SerializedDescriptor(car, carVisuals), path = FilePath(key);
  if (pictures.contains(key)) return Use(key);
  if (!VehicleThumbnails::DeleteIfBroken(path)) {
    try {
      if (auto cached = Texture::Decode(Files::ReadAllBytes(path))) return Store(key, std::move(cached));
    } catch (const std::runtime_error& e) {
      LogError(std::string("CACHE: Loading car thumb failed: ") + e.what());
    }
  }
  return StoreAndSave(key, VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor(key)));
}
CarThumbs::Thumb CarThumbs::GetPlayerCarThumb(Row<DCar> car) { return GetSpecialCarThumb(car, PlayerDescriptor(car)); }

void CarThumbs::Add(const Descriptor& carVisuals, Owned<Texture> thumb) {
  if (thumb) StoreAndSave(carVisuals.Serialize(), std::move(thumb));
}
void CarThumbs::FlagCarThumbToUnload(Row<DCar> car) {
  if (!IsCarValidThumb(car)) return;
  for (const Descriptor* descriptor : {(const Descriptor*)nullptr, PlayerDescriptor(car)})
    if (const auto found = pictures.find(SerializedDescriptor(car, descriptor)); found != pictures.end())
      found->second.isFlagged = true;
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
