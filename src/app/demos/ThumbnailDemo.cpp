// A car's thumbnail from any angle, with its name below: ./play --demo thumbnail:gtx
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "game/data/sheets/cars/car.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tools/Fields.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder;

namespace {

// Draws the thumbnail in the middle of the screen, and a window with the settings of its camera.
class ThumbnailTester : public DeveloperPanel {
 public:
  std::string car = "skylineR34";

  void AtFirstFrame() override { SetCar(); }
  void AfterFrame() override {
    if (!isStale) return;
    isStale = false;
    picture = ThumbnailGenerator::Create(*framing, background, extraDistance);
    label = ThumbnailGenerator::RenderLabel(framing->pixelWidth, /*height=*/48, Data_Cars::car().Item(car)->Name());
  }
  void Draw() override {
    if (!framing) return;
    const float middle = ImGui::GetIO().DisplaySize.y / 2;
    if (picture) DrawCentered(*picture, /*top=*/middle - float(picture->Height()) / 2);
    if (picture && label) DrawCentered(*label, /*top=*/middle + float(picture->Height()) / 2);
    BeginToolWindow("Picture");
    if (NameField("Car", car, IdsOf(Data_Cars::car()))) SetCar();
    isStale |= ImGui::SliderFloat("Angle", &framing->angleY, -180, 180);
    isStale |= ImGui::SliderFloat("Height", &framing->angleX, -10, 89);
    isStale |= ImGui::SliderFloat("Field of view", &framing->fieldOfViewVertical, 10, 80);
    isStale |= ImGui::SliderFloat("Extra distance", &extraDistance, -2, 10);
    isStale |= ImGui::SliderInt("Margin", &framing->pixelPadding, 0, framing->pixelHeight / 2);
    isStale |= ImGui::ColorEdit3("Background", &background.r);
    ImGui::End();
  }

 private:
  static void DrawCentered(Texture& texture, float top) {
    const float left = (ImGui::GetIO().DisplaySize.x - float(texture.Width())) / 2;
    DrawPicture(texture, ImVec2(left, top), ImVec2(left + float(texture.Width()), top + float(texture.Height())));
  }
  void SetCar() {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=" + car);
    if (!vehicle) throw std::invalid_argument("unknown car: " + car);
    if (framing) framing->object->Destroy();
    framing = vehicle->object->Add<Thumbnail>();
    framing->pixelWidth = 640;
    framing->pixelHeight = 400;
    framing->pixelPadding = ThumbnailGenerator::GetPadding(framing->pixelWidth, framing->pixelHeight);
    isStale = true;
  }
  Ref<Thumbnail> framing;  // the settings of the picture; a component of the car
  Owned<Texture> picture;
  Owned<Texture> label;
  Color background = Color::Hex(0x30363E);
  float extraDistance = 0;  // m by which the camera is farther away than usual
  bool isStale = false;     // a setting has changed since the picture was taken
};

}  // namespace

static const Demo thumbnail(
    "thumbnail", "a car's picture from any side; thumbnail:gtx chooses the car", [](const std::string& choice) {
      const DemoStage stage;
      stage.camera->cullingMask = 0;  // so that only the thumbnails are visible
      stage.camera->clear = Camera::Clear::Color;
      const Ref<ThumbnailTester> tester = SceneObject::Create("tester")->Add<ThumbnailTester>();
      if (!choice.empty()) tester->car = choice;
      return PictureAfter{.5f};
    });
