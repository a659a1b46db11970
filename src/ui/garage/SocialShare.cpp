#include "ui/garage/SocialShare.h"
#include "data/cars/DCar.h"
#include "data/sheets/ui/MessagePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "engine/storage/FileAsync.h"
#include "profile/UserCarData.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/garage/GarageCarView.h"
#include "ui/widgets/KovraButton.h"
#include "vehicle/assembly/VehicleThumbnails.h"

using namespace engine;
using KovraEngine::Vehicles::VehicleDescriptor, KovraEngine::Vehicles::VehicleThumbnails;
using UI::Popups::SharePopup;

REGISTER(SocialShare);

void SocialShare::AtCreation() { object->Get<KovraButton>()->onClick.Add<&SocialShare::OnClickShareGif>(this); }

void SocialShare::OnClickShareGif() {
  const Ref<GarageCarView> view = object->Get<GarageCarView>(Reach::Above, true);
  const Row<DCar> car = view ? view->SelectedCarData() : nullptr;
  if (!car) return;
  const Shared<UserCarData> own = view->SelectedUserCarData();
  SharePopup::Show(CreatePicture(car, own ? own->CarCustomiseData() : *car->GetDefaultDescriptor()), car->id);
}

// The car before a backdrop, with its name: a canvas that a camera of its own paints.
Owned<Texture> SocialShare::CreatePicture(Row<DCar> car, const VehicleDescriptor& look) {
  const Owned<Texture> photo = VehicleThumbnails::CaptureFavouriteThumb(look, Width);
  const Owned<RenderTexture> picture = RenderTexture::Create(Width, Width);
  const Ref<Camera> camera = SceneObject::Create("_ShareCamera")->Add<Camera>();
  camera->SetEnabled(false);
  camera->target = picture.get(), camera->cullingMask = 0, camera->clear = Camera::Clear::Colour;
  const Ref<SceneObject> card = Templates::Make("garage/ShareCard", nullptr);
  card->Get<Canvas>()->SetCamera(camera);
  card->Nearest("Car")->Get<RawImage>()->SetTexture(photo.get());
  card->Nearest("Name")->Get<TextLabel>()->SetText(car->NameSplit());
  Canvas::UpdateAll();
  camera->Render();
  Owned<Texture> made = picture->Read();
  card->Destroy(), camera->object->Destroy();
  return made;
}

namespace UI::Popups {

REGISTER(SharePopup);

void SharePopup::Declare(Declaration& d) { MessagePopup::Declare(d); FIELD(shareImage); }

Ref<SharePopup> SharePopup::Show(Owned<Texture> picture, const std::string& name) {
  const Ref<SharePopup> popup = UIPopupManager::CreatePopup<SharePopup>(UIPopupType::Share, true, false);
  if (!popup) return nullptr;
  popup->canResize = false;
  popup->texture = std::move(picture), popup->name = name;
  popup->MessagePopup::Initialise(Data_UI::MessagePopup().Share_Picture().Get(), 0, {}, {});
  popup->shareImage->SetTexture(popup->texture.get());
  return popup;
}

void SharePopup::OnConfirmPressed() { if (!saving) saving = StartRoutine(Save()); }

Routine SharePopup::Save() {
  const std::string path = Files::PicturesFolder() + "/Vexa Road " + name + ".png";
  const std::shared_ptr<Texture> copy = Texture::Create(texture->Width(), texture->Height());          // this popup may go meanwhile
  copy->pixels = texture->pixels;
  const auto writing = FileAsync::Run([path, copy] { Files::WriteAllBytes(path, copy->EncodePng(false)); });
  co_await writing;
  if (writing->IsFailed()) {
    UIPopupManager::ShowUnhandledError(writing->Exception(), 0, nullptr, {});
    co_return;
  }
  MessagePopup::OnConfirmPressed();
  ShowMessagePopup(Data_UI::MessagePopup().Share_Saved().Get(), {}, {path});
}

}  // namespace UI::Popups
