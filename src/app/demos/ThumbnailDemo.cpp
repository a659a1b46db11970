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
  std::string carId = "skylineR34";

  void AtFirstFrame() override { BuildCar(); }
  void AfterFrame() override {
    if (isChanged) RenderPictures();
    isChanged = false;
  }
  void Draw() override {
    if (!picture) return;  // the picture doesn't exist yet in the first frame
    DrawPictures();
    BeginToolWindow("Picture");
    if (NameField("Car", carId, IdsOf(Data_Cars::car()))) BuildCar();
    isChanged |= ImGui::SliderFloat("Angle", &framing->angleY, -180, 180);
    isChanged |= ImGui::SliderFloat("Height", &framing->angleX, -10, 89);
    isChanged |= ImGui::SliderFloat("Field of view", &framing->fieldOfViewVertical, 10, 80);
    isChanged |= ImGui::SliderFloat("Extra distance", &extraDistance, -2, 10);
    isChanged |= ImGui::SliderInt("Margin", &framing->pixelPadding, 0, framing->pixelHeight / 2);
    isChanged |= ImGui::ColorEdit3("Background", &background.r);
    ImGui::End();
  }

 private:
  // Replaces the car, and returns to the usual settings.
  void BuildCar() {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=" + carId);
    if (!vehicle) throw std::invalid_argument("unknown car: " + carId);
    if (framing) framing->object->Destroy();
    framing = vehicle->object->Add<Thumbnail>();
    framing->pixelWidth = 640;
    framing->pixelHeight = 400;
    framing->pixelPadding = ThumbnailGenerator::GetPadding(framing->pixelWidth, framing->pixelHeight);
    isChanged = true;
  }
  void RenderPictures() {
    picture = ThumbnailGenerator::Create(*framing, background, extraDistance);
    label = ThumbnailGenerator::RenderLabel(framing->pixelWidth, /*height=*/48, Data_Cars::car().Item(carId)->Name());
  }
  void DrawPictures() {
    const float middle = ImGui::GetIO().DisplaySize.y / 2;
    const float halfHeight = float(picture->Height()) / 2;
    DrawCentered(*picture, /*top=*/middle - halfHeight);
    DrawCentered(*label, /*top=*/middle + halfHeight);
  }
  static void DrawCentered(Texture& texture, float top) {
    const float left = (ImGui::GetIO().DisplaySize.x - float(texture.Width())) / 2;
    DrawPicture(texture, ImVec2(left, top), ImVec2(left + float(texture.Width()), top + float(texture.Height())));
  }

  // The settings of the camera
  Ref<Thumbnail> framing;   // a component of the car
  float extraDistance = 0;  // m by which the camera is farther away than usual
  Color background = Color::Hex(0x30363E);
  bool isChanged = false;  // the car or a setting has changed since the pictures were rendered

  Owned<Texture> picture;
  Owned<Texture> label;  // the name of the car
};

PictureAfter Begin(const std::string& choice) {
  const DemoStage stage;
  stage.camera->cullingMask = 0;  // only the thumbnail is visible, not the car itself
  stage.camera->clear = Camera::Clear::Color;
  const Ref<ThumbnailTester> tester = SceneObject::Create("tester")->Add<ThumbnailTester>();
  if (!choice.empty()) tester->carId = choice;
  return PictureAfter{.5f};
}

const Demo demo("thumbnail", "a car's picture from any side; thumbnail:gtx chooses the car", &Begin);

}  // namespace
