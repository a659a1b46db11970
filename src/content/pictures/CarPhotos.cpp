// Photos of cars: CarPhotographer takes a photo, paints the waiting textures from memory, and writes the photo's file on another
// thread. Afterwards, and in later runs, textures are painted from the file.
#include "content/pictures/CarPhotos.h"
#include <atomic>
#include "core/MonoSingleton.h"
#include "engine/core/Frame.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/storage/FileAsync.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleThumbnails;

namespace content {

using PaintPhoto = std::function<Owned<Texture>(const Texture&)>;

// Holds a photo that was just taken, until its file is written. It becomes null only afterwards, so one of the two always exists.
using UnsavedPhoto = std::atomic<std::shared_ptr<Texture>>;

static std::string FileOf(const std::string& car) { return Files::DataFolder() + "/CarsThumbs/photo_" + car + ".png"; }

// Takes one photo after the other, and passes each to the textures that wait for it.
class CarPhotographer : public MonoSingleton<CarPhotographer>::Default {
 public:
  void Request(const std::string& car, Ref<DeferredTexture> texture, PaintPhoto paint) {
    requests.push_back({car, texture, std::move(paint)});
    if (!routine) routine = StartRoutine(TakePhotos());
  }
  // Has a texture painted from a car's photo: from `unsaved` while that holds one, otherwise from the photo's file.
  static void PaintFromPhoto(
      DeferredTexture& texture, const std::string& car, PaintPhoto paint, std::shared_ptr<UnsavedPhoto> unsaved = nullptr) {
    texture.SetPainter([file = FileOf(car), paint = std::move(paint), unsaved] {
      if (const std::shared_ptr<Texture> captured = unsaved ? unsaved->load() : nullptr) return paint(*captured);
      const Owned<Texture> photo = Texture::Decode(Files::ReadAllBytes(file), file);
      return photo ? paint(*photo) : nullptr;
    });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}  // nothing to undo

 private:
  struct PhotoRequest {
    std::string car;
    Ref<DeferredTexture> texture;
    PaintPhoto paint;
  };

  // Takes the photo for the oldest request, and has the textures of all requests for the same car painted.
  Routine TakePhotos() {
    while (!requests.empty()) {
      const std::string car = requests.front().car;
      std::shared_ptr<UnsavedPhoto> photo;
      Routine photoRoutine = TakePhoto(car, photo);  // on a line of its own, as docs/engine.md explains
      co_await photoRoutine;
      for (const PhotoRequest& request : requests)
        if (photo && request.car == car && request.texture) PaintFromPhoto(*request.texture, car, request.paint, photo);
      std::erase_if(requests, [&](const PhotoRequest& request) { return request.car == car; });
    }
    routine = nullptr;
  }

  // Leaves `taken` empty if the car can't be photographed.
  Routine TakePhoto(std::string car, std::shared_ptr<UnsavedPhoto>& taken) {
    const Row<DCar> row = Data_Cars::car().Item(car);
    if (!row) co_return;
    Owned<Texture> captured;
    const int size = Display::HasGpu() ? 1024 : 512;  // pixels; without a graphics card, a large photo would take too long
    Routine captureRoutine = VehicleThumbnails::CaptureFavouriteThumbAsync(*row->GetDefaultDescriptor(), size, captured);
    co_await captureRoutine;
    if (!captured) co_return;
    const std::shared_ptr<Texture> photo = std::move(captured);
    taken = std::make_shared<UnsavedPhoto>(photo);
    FileAsync::Run([photo, unsaved = taken, file = FileOf(car)] {
      Files::WriteAllBytes(file, VehicleThumbnails::Encode(*photo));
      unsaved->store(nullptr);
    });
  }

  std::vector<PhotoRequest> requests;
  Ref<RunningRoutine> routine;
};

Owned<Texture> CarPhotoTexture(const std::string& car, int width, int height, PaintPhoto paint) {
  Owned<Texture> texture = MakeLater(width, height, nullptr);
  if (!Display::IsOpen()) return texture;  // nothing is drawn
  const Ref<DeferredTexture> deferred = Ref<Texture>(texture.get()).As<DeferredTexture>();
  const bool hasFile = VehicleThumbnails::ValidateFile(FileOf(car));  // from an earlier run, or taken before
  if (hasFile) {
    CarPhotographer::PaintFromPhoto(*deferred, car, std::move(paint));
  } else if (const Ref<CarPhotographer> photographer = CarPhotographer::Instance()) {
    photographer->Request(car, deferred, std::move(paint));
  }
  return texture;
}

}  // namespace content
