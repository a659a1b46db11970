/*
 * Show opens the popup with a preview card: the car's name is set at once, and CarThumbs is asked
 * for the photo. The button starts the Save routine, which waits until the photo is enabled, draws
 * a second card offscreen through a temporary camera, and writes the result as a PNG with
 * FileAsync. If that succeeds, the popup closes and a message shows the path; if it fails, the
 * error is shown and the popup isn't closed.
 */
#include "ui/garage/SharePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/render/Camera.h"
#include "engine/storage/FileAsync.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/server/UnhandledError.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/garage/CarInfo.h"
#include "ui/garage/SocialShare.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;

namespace UI::Popups {

REGISTER(SharePopup);

static Ref<RawImage> FindPhoto(SceneObject& card) { return card.FindDescendant("Car")->Get<RawImage>(); }
static void ShowCarName(SceneObject& card, Row<DCar> car) { card.Get<CarConstructorInfo>(Scope::Descendants)->SetCar(car); }

// Creates a camera that draws only the canvases assigned to it, when its Render is called.
static Ref<Camera> CreateCanvasCamera(Ref<RenderTexture> target) {
  const Ref<Camera> camera = SceneObject::Create("_ShareCamera")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = target;
  camera->cullingMask = 0;
  camera->clear = Camera::Clear::Color;
  return camera;
}

// Returns a picture of the card that the popup previews: the photo, and the car's name.
static std::shared_ptr<Texture> CreatePicture(Row<DCar> car, Ref<Texture> photo) {
  const Owned<RenderTexture> picture = RenderTexture::Create(SocialShare::Width, SocialShare::Width);
  const Ref<Camera> camera = CreateCanvasCamera(picture.get());
  const Ref<SceneObject> card = Templates::Make("garage/ShareCard");
  card->Get<Canvas>()->SetCamera(camera);
  FindPhoto(*card)->SetTexture(photo);
  ShowCarName(*card, car);
  // The new card and its text have to be laid out before the camera renders, since both happen
  // within the same frame.
  Canvas::UpdateAll();
  camera->Render();

  // The pixels are read into a texture of their own, because the render target is released when
  // this function returns.
  std::shared_ptr<Texture> texture = picture->Read();
  card->Destroy();
  camera->object->Destroy();
  return texture;
}

// Returns a path that no earlier picture of this car has taken.
static std::string FindUnusedPath(const DCar& car) {
  const std::string basePath = Files::PicturesFolder() + "/Vexa Road " + car.id;
  std::string path = basePath + ".png";
  // The first picture has no number, so counting starts at 2: if the paths ending in ".png" and "
  // 2.png" exist, the result ends in " 3.png".
  for (int number = 2; Files::Exists(path); ++number) path = basePath + " " + std::to_string(number) + ".png";
  return path;
}

Ref<SharePopup> SharePopup::Show(Row<DCar> car, const VehicleDescriptor& descriptor) {
  const Ref<SharePopup> popup = UIPopupManager::CreatePopup<SharePopup>(UIPopupType::Share);
  if (!popup) return nullptr;
  popup->canResize = false;  // the template's size has room for the photo
  popup->car = car;
  popup->MessagePopup::Initialise(
      Data_UI::MessagePopup().Share_Picture().Get(), /*endTime=*/0, /*extraParams=*/{}, /*callback=*/{});
  ShowCarName(*popup->object, car);
  CarThumbs::ShowLarge(FindPhoto(*popup->object), descriptor);
  return popup;
}

void SharePopup::OnConfirmPressed() {
  // A press while a save is running is ignored, so that one picture isn't written twice.
  if (!saveRoutine) saveRoutine = StartRoutine(Save());
}

Routine SharePopup::Save() {
  const Ref<RawImage> photo = FindPhoto(*object);
  while (!photo->IsEnabled()) co_await NextFrame();  // the photo isn't ready yet
  const std::string path = FindUnusedPath(*car);
  const std::shared_ptr<Texture> picture = CreatePicture(car, photo->GetTexture());
  // The lambda holds copies of the path and of the shared pointer, so the picture lives until it
  // is written, whatever happens to the popup meanwhile.
  const auto writeTask = FileAsync::Run([path, picture] { Files::WriteAllBytes(path, picture->EncodePng({.withAlpha = false})); });
  co_await writeTask;
  if (writeTask->IsFailed()) {
    ShowUnhandledError(writeTask->Exception(), /*error=*/0);
    co_return;
  }
  // Calls the base class explicitly, since the override would only try to start a save.
  MessagePopup::OnConfirmPressed();
  ShowMessagePopup(Data_UI::MessagePopup().Share_Saved().Get(), /*callback=*/{}, /*params=*/{path});
}

}  // namespace UI::Popups
