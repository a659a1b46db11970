#include "ui/garage/SocialShare.h"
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
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarInfo.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarView.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor;
using UI::Popups::SharePopup;

REGISTER(SocialShare);

void SocialShare::AtCreation() { object->Get<KovraButton>()->onClick.Add<&SocialShare::OnClickShareGif>(this); }

void SocialShare::OnClickShareGif() {
  const Ref<GarageCarView> view = object->Get<GarageCarView>(Reach::Above, true);
  const Ref<GarageVehicleLoader> stand = view && view->CarView() ? view->CarView()->CarView() : nullptr;
  if (stand && stand->HasBoundData()) SharePopup::Show(stand->CarData(), *stand->Data());
}

namespace UI::Popups {

REGISTER(SharePopup);

static Ref<RawImage> Photo(SceneObject& card) { return card.Nearest("Car")->Get<RawImage>(); }
static void SetName(SceneObject& card, Row<DCar> car) { card.Get<CarConstructorInfo>(Reach::Below)->SetCar(car, true); }

// Renders the popup's card with a camera of its own.
static std::shared_ptr<Texture> CreatePicture(Row<DCar> car, Ref<Texture> photo) {
  const Owned<RenderTexture> picture = RenderTexture::Create(SocialShare::Width, SocialShare::Width);
  const Ref<Camera> camera = SceneObject::Create("_ShareCamera")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get();
  camera->cullingMask = 0;
  camera->clear = Camera::Clear::Colour;
  const Ref<SceneObject> card = Templates::Make("garage/ShareCard", nullptr);
  card->Get<Canvas>()->SetCamera(camera);
  Photo(*card)->SetTexture(photo);
  SetName(*card, car);
  Canvas::UpdateAll();
  camera->Render();
  std::shared_ptr<Texture> made = picture->Read();
  card->Destroy();
  camera->object->Destroy();
  return made;
}

// Returns a path that no earlier picture of this car has taken.
static std::string NewFile(const DCar& car) {
  const std::string name = Files::PicturesFolder() + "/Vexa Road " + car.id;
  std::string file = name + ".png";
  for (int number = 2; Files::Exists(file); ++number) file = name + " " + std::to_string(number) + ".png";
  return file;
}

Ref<SharePopup> SharePopup::Show(Row<DCar> car, const VehicleDescriptor& look) {
  const Ref<SharePopup> popup = UIPopupManager::CreatePopup<SharePopup>(UIPopupType::Share);
  if (!popup) return nullptr;
  popup->canResize = false;
  popup->car = car;
  popup->MessagePopup::Initialise(Data_UI::MessagePopup().Share_Picture().Get(), 0, {}, {});
  SetName(*popup->object, car);
  CarThumbs::ShowLarge(Photo(*popup->object), look);
  return popup;
}

void SharePopup::OnConfirmPressed() {
  if (!saving) saving = StartRoutine(Save());
}

Routine SharePopup::Save() {
  const Ref<RawImage> photo = Photo(*object);
  while (!photo->IsEnabled()) co_await NextFrame();  // the photo isn't ready yet
  const std::string path = NewFile(*car);
  const std::shared_ptr<Texture> picture = CreatePicture(car, photo->GetTexture());
  const auto writing = FileAsync::Run([path, picture] { Files::WriteAllBytes(path, picture->EncodePng(false)); });
  co_await writing;
  if (writing->IsFailed()) {
    ShowUnhandledError(writing->Exception(), 0, nullptr, {});
    co_return;
  }
  MessagePopup::OnConfirmPressed();
  ShowMessagePopup(Data_UI::MessagePopup().Share_Saved().Get(), {}, {path});
}

}  // namespace UI::Popups
