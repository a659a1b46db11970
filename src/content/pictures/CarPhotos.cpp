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

using PhotoPainter = std::function<Owned<Texture>(const Texture& photo)>;  // makes a texture from a photo

// The photo of a car. A new one is in memory until its file is written; afterwards, and in later runs, it is read from the file.
// The textures that show the photo share it with the thread that writes the file.
class CarPhoto {
 public:
  explicit CarPhoto(const std::string& car, std::shared_ptr<Texture> newPhoto = nullptr)
      : file(Files::DataFolder() + "/CarsThumbs/photo_" + car + ".png"), unsaved(std::move(newPhoto)) {}

  bool HasFile() const { return VehicleThumbnails::ValidateFile(file); }  // deletes a broken file

  void WriteFile() {
    Files::WriteAllBytes(file, VehicleThumbnails::Encode(*unsaved.load()));
    unsaved.store(nullptr);
  }

  // Makes a texture from the photo, on any thread. Returns null if the file can't be read.
  Owned<Texture> Paint(const PhotoPainter& paint) const {
    if (const std::shared_ptr<Texture> photo = unsaved.load()) return paint(*photo);
    const Owned<Texture> photo = Texture::Decode(Files::ReadAllBytes(file), file);
    return photo ? paint(*photo) : nullptr;
  }

 private:
  const std::string file;
  std::atomic<std::shared_ptr<Texture>> unsaved;  // null once the file exists
};

// Sets the function that paints a texture from a photo.
static void PaintFrom(std::shared_ptr<CarPhoto> photo, DeferredTexture& texture, PhotoPainter paint) {
  texture.SetPainter([photo = std::move(photo), paint = std::move(paint)] { return photo->Paint(paint); });
}

// Takes one photo after the other, for the textures that wait for it.
class CarPhotographer : public MonoSingleton<CarPhotographer>::Default {
 public:
  void Request(const std::string& car, Ref<DeferredTexture> texture, PhotoPainter paint) {
    requests.push_back({car, texture, std::move(paint)});
    if (!routine) routine = StartRoutine(TakePhotos());
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct PhotoRequest {
    std::string car;
    Ref<DeferredTexture> texture;
    PhotoPainter paint;
  };

  Routine TakePhotos() {
    const int size = Display::HasGpu() ? 1024 : 512;  // pixels; without a graphics card, a large photo would take too long
    while (!requests.empty()) {
      const std::string car = requests.front().car;
      const Row<DCar> row = Data_Cars::car().Item(car);
      Owned<Texture> photo;  // stays null if the car can't be photographed
      if (row) {
        Routine capture = VehicleThumbnails::CaptureFavouriteThumbAsync(*row->GetDefaultDescriptor(), size, photo);
        co_await capture;
      }
      if (photo) UseNewPhoto(car, std::move(photo));
      std::erase_if(requests, [&](const PhotoRequest& request) { return request.car == car; });
    }
    routine = nullptr;
  }

  // Writes the photo's file in the background, and has the textures of all requests for this car painted.
  void UseNewPhoto(const std::string& car, Owned<Texture> newPhoto) {
    const auto photo = std::make_shared<CarPhoto>(car, std::move(newPhoto));
    FileAsync::Run([photo] { photo->WriteFile(); });
    for (const PhotoRequest& request : requests)
      if (request.car == car && request.texture) PaintFrom(photo, *request.texture, request.paint);
  }

  std::vector<PhotoRequest> requests;
  Ref<RunningRoutine> routine;  // runs TakePhotos while there are requests
};

Owned<Texture> CarPhotoTexture(const std::string& car, int width, int height, PhotoPainter paint) {
  Owned<Texture> texture = MakeLater(width, height, nullptr);
  if (!Display::IsOpen()) return texture;  // nothing is drawn
  const Ref<DeferredTexture> deferred = Ref<Texture>(texture.get()).As<DeferredTexture>();
  auto photo = std::make_shared<CarPhoto>(car);
  if (photo->HasFile()) PaintFrom(std::move(photo), *deferred, std::move(paint));
  else if (const Ref<CarPhotographer> photographer = CarPhotographer::Instance())
    photographer->Request(car, deferred, std::move(paint));
  return texture;
}

}  // namespace content
