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

// Holds a photo that was just taken, until its file is written.
using Fresh = std::atomic<std::shared_ptr<Texture>>;

static std::string FileOf(const std::string& car) { return Files::DataFolder() + "/CarsThumbs/photo_" + car + ".png"; }

// Takes one photo after the other, and passes each to the textures that wait for it.
class CarPhotographer : public MonoSingleton<CarPhotographer>::Default {
 public:
  void Add(const std::string& car, Ref<DeferredTexture> texture, PaintPhoto paint) {
    waiting.push_back({car, texture, std::move(paint)});
    if (!working) working = StartRoutine(Work());
  }
  // Has a texture painted from a car's photo: from `fresh` while that holds one, otherwise from the photo's file.
  static void Give(DeferredTexture& texture, const std::string& car, PaintPhoto paint, std::shared_ptr<Fresh> fresh = nullptr) {
    texture.SetMaker([file = FileOf(car), paint = std::move(paint), fresh] {
      if (const std::shared_ptr<Texture> taken = fresh ? fresh->load() : nullptr) return paint(*taken);
      const Owned<Texture> photo = Texture::Decode(Files::ReadAllBytes(file), file);
      return photo ? paint(*photo) : nullptr;
    });
  }

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  struct Waiting {
    std::string car;
    Ref<DeferredTexture> texture;
    PaintPhoto paint;
  };

  Routine Work() {
    while (!waiting.empty()) {
      const std::string car = waiting.front().car;
      const auto fresh = std::make_shared<Fresh>();
      Routine take = Take(car, fresh);
      co_await take;
      for (const Waiting& one : waiting)
        if (one.car == car && one.texture) Give(*one.texture, car, one.paint, fresh);
      std::erase_if(waiting, [&](const Waiting& one) { return one.car == car; });
    }
    working = nullptr;
  }

  Routine Take(std::string car, std::shared_ptr<Fresh> fresh) {
    const Row<DCar> row = Data_Cars::car().Item(car);
    if (!row) co_return;
    Owned<Texture> taken;
    Routine take =
        VehicleThumbnails::CaptureFavouriteThumbAsync(*row->GetDefaultDescriptor(), Display::HasGpu() ? 1024 : 512, taken);
    co_await take;
    if (!taken) co_return;
    const std::shared_ptr<Texture> photo = std::move(taken);
    fresh->store(photo);
    FileAsync::Run([photo, fresh, file = FileOf(car)] {
      Files::WriteAllBytes(file, VehicleThumbnails::Encode(*photo));
      fresh->store(nullptr);
    });
  }

  std::vector<Waiting> waiting;
  Ref<RunningRoutine> working;
};

Owned<Texture> PaintedWithCar(const std::string& car, int width, int height, PaintPhoto paint) {
  Owned<Texture> texture = MakeLater(width, height, nullptr);
  if (!Display::IsOpen()) return texture;  // nothing is drawn
  const Ref<DeferredTexture> later = Ref<Texture>(texture.get()).As<DeferredTexture>();
  // The photo's file may exist from an earlier run.
  if (!VehicleThumbnails::DeleteIfBroken(FileOf(car))) CarPhotographer::Give(*later, car, std::move(paint));
  else if (const Ref<CarPhotographer> photographer = CarPhotographer::Instance()) photographer->Add(car, later, std::move(paint));
  return texture;
}

}  // namespace content
