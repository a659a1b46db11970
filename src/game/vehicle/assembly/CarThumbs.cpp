#include "game/vehicle/assembly/CarThumbs.h"
#include <map>
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/interface/Graphics.h"
#include "engine/render/Display.h"
#include "engine/render/LaterTexture.h"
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
static const std::string largePrefix = "large ";  // prefix of the look for thumbnails with double resolution
static std::string LookWithoutPrefix(const std::string& wanted) {
  return wanted.starts_with(largePrefix) ? wanted.substr(largePrefix.size()) : wanted;
}
static std::string FileOf(const std::string& wanted) {
  return Folder() + (wanted.starts_with(largePrefix) ? "Large" : "") +
      FavouritePreset::CarThumbFilename(LookWithoutPrefix(wanted), true);
}

// ---- memory

static constexpr int64_t flaggedForRemoval = -1;
struct CarPicture {
  Owned<Texture> texture;  // null if it couldn't be rendered
  int64_t usedIn = 0;      // frame of the last request, or flaggedForRemoval
};
static Static<std::map<std::string, CarPicture>> pictures;  // by serialised look

static std::set<const Texture*> PicturesShown() {
  std::set<const Texture*> shown;
  for (Ref<RawImage> image : SceneObject::AllInScenes<RawImage>(true))
    if (image->GetTexture()) shown.insert(image->GetTexture().Get());
  return shown;
}

// Removes the least recently requested ones first.
void CarThumbs::UnloadOldThumbs() {
  if (pictures.size() <= maxInMemory) return;
  const std::set<const Texture*> shown = PicturesShown();
  std::vector<std::pair<int64_t, std::string>> old;
  for (auto& [look, picture] : pictures)
    if (picture.usedIn < Clock::frame && !shown.contains(picture.texture.get())) old.emplace_back(picture.usedIn, look);
  std::ranges::sort(old);
  for (auto& [frame, look] : old) {
    if (pictures.size() <= maxInMemory * 3 / 4) return;
    pictures.erase(look);
  }
}

static CarThumbs::Thumb Store(const std::string& look, Owned<Texture> texture) {
  CarPicture& picture = pictures[look];
  if (!picture.texture && texture) {
    picture.texture = OnlyDrawn(std::move(texture));
    picture.texture->wrap = TextureWrap::Clamp;
  }
  picture.usedIn = Clock::frame;
  const CarThumbs::Thumb kept = picture.texture ? picture.texture.get() : Assets::avatarMissingTexture();
  CarThumbs::UnloadOldThumbs();
  return kept;
}

static CarThumbs::Thumb StoreAndSave(const std::string& look, Owned<Texture> taken) {
  if (taken && Display::IsOpen()) {  // without a display the picture is empty, and mustn't be kept
    FileAsync::Run([pixels = taken->pixels, width = taken->Width(), height = taken->Height(), path = FileOf(look)]() mutable {
      const Owned<Texture> copy = Texture::Create(width, height);
      copy->pixels = std::move(pixels);
      const std::vector<uint8_t> file = VehicleThumbnails::Encode(*copy);
      if (int64_t(file.size()) > VehicleThumbnails::LargestBrokenFile) Files::WriteAllBytes(path, file);
    });
  }
  return Store(look, std::move(taken));
}

// ---- in the background

// Reads or renders one thumbnail after the other and passes each to the images that wait for it.
class CarThumbMaker : public MonoSingleton<CarThumbMaker>::Default {
 public:
  void Add(Ref<RawImage> image, const std::string& look) {
    waiting.push_back({image, look, !image});
    if (!working) working = StartRoutine(Work());
  }
  void ForgetImage(Ref<RawImage> image) {
    std::erase_if(waiting, [&](const Waiting& one) { return !one.isOnlyPrepared && (!one.image || one.image == image); });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct Waiting {
    Ref<RawImage> image;  // null if it is only prepared
    std::string look;
    bool isOnlyPrepared;
  };

  Routine Work() {
    // Software rendering compiles shaders separately for small sizes such as the second one, which the garage uses.
    for (const int size : {VehicleThumbnails::ThumbnailSize, 60}) {
      if (!isPrepared && Display::IsOpen()) {
        VehicleThumbnails::Prepare(size);
        co_await NextFrame();
      }
    }
    isPrepared = true;
    while (ForgetImage(nullptr), !waiting.empty()) {
      const std::string look = waiting.front().look;
      if (!pictures.contains(look)) {
        Routine fetch = Fetch(look);
        co_await fetch;
      }
      ShowInImages(look);
      co_await NextFrame();
    }
    working = nullptr;
  }

  Routine Fetch(std::string look) {
    const std::string path = FileOf(look);
    if (!VehicleThumbnails::DeleteIfBroken(path)) {
      const auto file = FileAsync::ReadAllBytes(path);
      co_await file;
      Owned<Texture> kept = file->IsFailed() ? nullptr : Texture::Decode(file->Result());
      if (kept) {
        Store(look, std::move(kept));
        co_return;
      }
    }
    const int size = VehicleThumbnails::ThumbnailSize * (look.starts_with(largePrefix) && Display::HasCard() ? 2 : 1);
    Owned<Texture> taken;
    Routine take = VehicleThumbnails::CaptureFavouriteThumbAsync(VehicleDescriptor(LookWithoutPrefix(look)), size, taken);
    co_await take;
    StoreAndSave(look, std::move(taken));
  }

  void ShowInImages(const std::string& look) {
    const CarThumbs::Thumb thumb = Store(look, nullptr);
    for (const Waiting& one : waiting) {
      if (one.look != look || !one.image) continue;
      one.image->SetTexture(thumb);
      one.image->SetEnabled(true);
      one.image->SetAlpha(0);
      Tween::KillAll(one.image);
      Tween::Fade(one.image, 1, .25f)->SetEase(Ease::Linear)->SetUnscaled();
    }
    std::erase_if(waiting, [&](const Waiting& one) { return one.look == look; });
  }

  std::vector<Waiting> waiting;
  Ref<RunningRoutine> working;
  bool isPrepared = false;
};

// ---- interface

static bool IsCarValidThumb(Row<DCar> car) { return car && car->inGame && car->rarity != eRarity::None; }
static std::string SerializedLook(Row<DCar> car, const VehicleDescriptor* look) {
  return look && !look->IsEmpty() ? look->Serialize() : car->GetDefaultDescriptor()->Serialize();
}
static const VehicleDescriptor* PlayerLook(Row<DCar> car) {
  const auto own = car ? Storage::User().GarageData().GetTypeOfCarFromGarage(car, true) : nullptr;
  return own ? &own->CarCustomiseData() : nullptr;
}

static void ShowAs(Ref<RawImage> image, const std::string& look) {
  const Ref<CarThumbMaker> maker = CarThumbMaker::Instance();
  if (!maker) return;
  maker->ForgetImage(image);
  const bool isAtHand = look.empty() || pictures.contains(look);
  image->SetEnabled(isAtHand);
  if (isAtHand) image->SetTexture(look.empty() ? Assets::avatarMissingTexture() : Store(look, nullptr));
  else maker->Add(image, look);
}
void CarThumbs::Show(Ref<RawImage> image, Row<DCar> car, const Look* carVisuals) {
  ShowAs(image, IsCarValidThumb(car) ? SerializedLook(car, carVisuals) : "");
}
void CarThumbs::ShowLarge(Ref<RawImage> image, const Look& carVisuals) { ShowAs(image, largePrefix + carVisuals.Serialize()); }
static void PrepareAs(const std::string& look) {
  const Ref<CarThumbMaker> maker = pictures.contains(look) ? nullptr : CarThumbMaker::Instance();
  if (maker) maker->Add(nullptr, look);
}
void CarThumbs::PrepareLarge(const Look& carVisuals) { PrepareAs(largePrefix + carVisuals.Serialize()); }
void CarThumbs::PreparePlayerCar(Row<DCar> car) {
  if (IsCarValidThumb(car)) PrepareAs(SerializedLook(car, PlayerLook(car)));
}
void CarThumbs::ShowPlayerCar(Ref<RawImage> image, Row<DCar> car) { Show(image, car, PlayerLook(car)); }

CarThumbs::Thumb CarThumbs::GetSpecialCarThumb(Row<DCar> car, const Look* carVisuals) {
  if (!IsCarValidThumb(car)) return Assets::avatarMissingTexture();
  const std::string look = SerializedLook(car, carVisuals), path = FileOf(look);
  if (pictures.contains(look)) return Store(look, nullptr);
  if (!VehicleThumbnails::DeleteIfBroken(path)) {
    try {
      if (auto kept = Texture::Decode(Files::ReadAllBytes(path))) return Store(look, std::move(kept));
    } catch (const std::runtime_error& e) {
      LogError(std::string("CACHE: Loading car thumb failed: ") + e.what());
    }
  }
  return StoreAndSave(look, VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor(look)));
}
CarThumbs::Thumb CarThumbs::GetPlayerCarThumb(Row<DCar> car) { return GetSpecialCarThumb(car, PlayerLook(car)); }

void CarThumbs::Add(const Look& carVisuals, Owned<Texture> taken) {
  if (taken) StoreAndSave(carVisuals.Serialize(), std::move(taken));
}
void CarThumbs::FlagCarThumbToUnload(Row<DCar> car) {
  if (!IsCarValidThumb(car)) return;
  for (const Look* look : {(const Look*)nullptr, PlayerLook(car)})
    if (const auto found = pictures.find(SerializedLook(car, look)); found != pictures.end())
      found->second.usedIn = flaggedForRemoval;
}
void CarThumbs::UnloadFlaggedThumbs() {
  const std::set<const Texture*> shown = PicturesShown();
  std::erase_if(pictures,
      [&](const auto& one) { return one.second.usedIn == flaggedForRemoval && !shown.contains(one.second.texture.get()); });
}

int CarThumbs::InMemory() { return int(pictures.size()); }

void CarThumbs::DeleteAllCachedThumbs() { Files::Delete(Folder()); }
void CarThumbs::DeleteOutdatedThumbs() {
  static constexpr const char* known = "CarThumbsDrawnAs";
  if (Settings::GetInt(known) == drawingVersion) return;
  DeleteAllCachedThumbs();
  Settings::SetInt(known, drawingVersion);
}
