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

static constexpr size_t mostInMemory = 10;  // 1.4 MB each; more only while the screen shows more
static constexpr int drawnAs = 30;          // another number after each change of how cars are drawn

static std::string Folder() { return Files::DataFolder() + "/CarsThumbs/"; }
static const std::string large = "large ";  // before the look of a car whose picture has twice the pixels each way
static std::string LookIn(const std::string& wanted) { return wanted.starts_with(large) ? wanted.substr(large.size()) : wanted; }
static std::string FileOf(const std::string& wanted) {
  return Folder() + (wanted.starts_with(large) ? "Large" : "") + FavouritePreset::CarThumbFilename(LookIn(wanted), true);
}

// ---- memory

static constexpr int64_t flagged = -1;  // no longer wanted
struct CarPicture {
  Owned<Texture> texture;  // none: it can't be had
  int64_t usedIn = 0;      // the frame in which it was last asked for, or `flagged`
};
static Static<std::map<std::string, CarPicture>> pictures;  // by look, as a text

static std::set<const Texture*> PicturesShown() {
  std::set<const Texture*> shown;
  for (Ref<RawImage> image : SceneObject::AllInScenes<RawImage>(true))
    if (image->GetTexture()) shown.insert(image->GetTexture().Get());
  return shown;
}

// Those go first that nobody has asked for in a long time.
void CarThumbs::LetGoOfOldOnes() {
  if (pictures.size() <= mostInMemory) return;
  const std::set<const Texture*> shown = PicturesShown();
  std::vector<std::pair<int64_t, std::string>> old;
  for (auto& [look, picture] : pictures)
    if (picture.usedIn < Clock::frame && !shown.contains(picture.texture.get())) old.emplace_back(picture.usedIn, look);
  std::ranges::sort(old);
  for (auto& [frame, look] : old) {
    if (pictures.size() <= mostInMemory * 3 / 4) return;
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
  CarThumbs::LetGoOfOldOnes();
  return kept;
}

static CarThumbs::Thumb Take(const std::string& look, Owned<Texture> taken) {
  if (taken && Display::IsOpen()) {  // else it is empty, and would stay so
    FileAsync::Run([pixels = taken->pixels, width = taken->Width(), height = taken->Height(), path = FileOf(look)]() mutable {
      const Owned<Texture> copy = Texture::Create(width, height);
      copy->pixels = std::move(pixels);
      const std::vector<uint8_t> file = VehicleThumbnails::Encode(*copy);
      if (int64_t(file.size()) > VehicleThumbnails::LargestBrokenFile) Files::WriteAllBytes(path, file);
    });
  }
  return Store(look, std::move(taken));
}

// ---- beside the game

// Reads or takes one picture after the other, and hands each to the images that wait for it.
class CarThumbMaker : public MonoSingleton<CarThumbMaker>::Default {
 public:
  void Add(Ref<RawImage> image, const std::string& look) {
    waiting.push_back({image, look, !image});
    if (!working) working = StartRoutine(Work());
  }
  void ForgetImage(Ref<RawImage> image) {
    std::erase_if(waiting, [&](const Waiting& one) { return !one.isAhead && (!one.image || one.image == image); });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct Waiting {
    Ref<RawImage> image;  // ahead: no image asks yet
    std::string look;
    bool isAhead;
  };

  Routine Work() {
    // Where the processor draws, it compiles apart for sizes like the second one: the garage's own.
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
      HandOut(look);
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
    const int size = VehicleThumbnails::ThumbnailSize * (look.starts_with(large) && Display::HasCard() ? 2 : 1);
    Owned<Texture> taken;
    Routine take = VehicleThumbnails::CaptureFavouriteThumbAsync(VehicleDescriptor(LookIn(look)), size, taken);
    co_await take;
    Take(look, std::move(taken));
  }

  void HandOut(const std::string& look) {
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

// ---- for everyone

static bool IsCarValidThumb(Row<DCar> car) { return car && car->inGame && car->rarity != eRarity::None; }
static std::string TextOf(Row<DCar> car, const VehicleDescriptor* look) {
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
  ShowAs(image, IsCarValidThumb(car) ? TextOf(car, carVisuals) : "");
}
void CarThumbs::ShowLarge(Ref<RawImage> image, const Look& carVisuals) { ShowAs(image, large + carVisuals.Serialize()); }
static void PrepareAs(const std::string& look) {
  const Ref<CarThumbMaker> maker = pictures.contains(look) ? nullptr : CarThumbMaker::Instance();
  if (maker) maker->Add(nullptr, look);
}
void CarThumbs::PrepareLarge(const Look& carVisuals) { PrepareAs(large + carVisuals.Serialize()); }
void CarThumbs::PreparePlayerCar(Row<DCar> car) {
  if (IsCarValidThumb(car)) PrepareAs(TextOf(car, PlayerLook(car)));
}
void CarThumbs::ShowPlayerCar(Ref<RawImage> image, Row<DCar> car) { Show(image, car, PlayerLook(car)); }

CarThumbs::Thumb CarThumbs::GetSpecialCarThumb(Row<DCar> car, const Look* carVisuals) {
  if (!IsCarValidThumb(car)) return Assets::avatarMissingTexture();
  const std::string look = TextOf(car, carVisuals), path = FileOf(look);
  if (pictures.contains(look)) return Store(look, nullptr);
  if (!VehicleThumbnails::DeleteIfBroken(path)) {
    try {
      if (auto kept = Texture::Decode(Files::ReadAllBytes(path))) return Store(look, std::move(kept));
    } catch (const std::runtime_error& e) {
      LogError(std::string("CACHE: Loading car thumb failed: ") + e.what());
    }
  }
  return Take(look, VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor(look)));
}
CarThumbs::Thumb CarThumbs::GetPlayerCarThumb(Row<DCar> car) { return GetSpecialCarThumb(car, PlayerLook(car)); }

void CarThumbs::Add(const Look& carVisuals, Owned<Texture> taken) {
  if (taken) Take(carVisuals.Serialize(), std::move(taken));
}
void CarThumbs::FlagCarThumbToUnload(Row<DCar> car) {
  if (!IsCarValidThumb(car)) return;
  for (const Look* look : {(const Look*)nullptr, PlayerLook(car)})
    if (const auto found = pictures.find(TextOf(car, look)); found != pictures.end()) found->second.usedIn = flagged;
}
void CarThumbs::UnloadFlaggedThumbs() {
  const std::set<const Texture*> shown = PicturesShown();
  std::erase_if(
      pictures, [&](const auto& one) { return one.second.usedIn == flagged && !shown.contains(one.second.texture.get()); });
}

int CarThumbs::InMemory() { return int(pictures.size()); }

void CarThumbs::DeleteAllCachedThumbs() { Files::Delete(Folder()); }
void CarThumbs::DeleteOutdatedThumbs() {
  static constexpr const char* known = "CarThumbsDrawnAs";
  if (Settings::GetInt(known) == drawnAs) return;
  DeleteAllCachedThumbs();
  Settings::SetInt(known, drawnAs);
}
