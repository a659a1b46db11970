/*
 * Tells the player which cars were removed and what they get in return, then claims it from the
 * server. ShowDeprecatedCarsPopup creates the popup and calls Initialize, which takes the data
 * from the user's garage, lists the cars and loads two pictures that AtDestruction unloads. The
 * headline is laid out again whenever the orientation changes. Claim shows the spinner until the
 * server's answer reaches OnDeprecatedCarsClaimed.
 */
#include "ui/garage/DeprecatedCarsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(DeprecatedCarsPopup);

void DeprecatedCarsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(_claimButton);
  FIELD(_messageLabelTop);
  FIELD(_messageLabelMid);
  FIELD(_carLabelToClone);
  FIELD(_headlineLabelTop);
  FIELD(_headlineLabelBot);
  FIELD(_headline);
  FIELD(_caseImage);
  FIELD(_background);
}

// Returns null if the popup couldn't be created. If there is no data, the caller still gets the
// popup, though Initialize has already asked it to close.
Ref<DeprecatedCarsPopup> DeprecatedCarsPopup::ShowDeprecatedCarsPopup(ClosedCallback popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<DeprecatedCarsPopup>(UIPopupType::DeprecatedCarsPopup);
  if (!popup) return nullptr;
  popup->Initialize(std::move(popupClosedCallback));
  return popup;
}

void DeprecatedCarsPopup::AtCreation() {
  UIPopupBase::AtCreation();
  _claimButton->onClick.Add<&DeprecatedCarsPopup::Claim>(this);
  ResponsiveOrientationTrigger::OnChanged.Add<&DeprecatedCarsPopup::TriggerResponse>(this);
}

void DeprecatedCarsPopup::AtDestruction() {
  for (const Ref<RawImage>& image : {_caseImage, _background}) Assets::UnloadResourcesTexture(image);
  UIPopupBase::AtDestruction();
}

void DeprecatedCarsPopup::Initialize(ClosedCallback popupClosedCallback) {
  // Comes before the check for data, so that the callback has been handed over by the time
  // ClosePopup is called.
  OnInitialise(std::move(popupClosedCallback));
  _deprecatedCarsData = Storage::User().GarageData().DeprecatedCarsData();
  if (!_deprecatedCarsData) {
    LogError("DeprecatedCarsPopup opened but deprecatedCarsData is null, closing popup");
    return ClosePopup();
  }

  // The event only reports changes, so the present orientation has to be applied once by hand.
  TriggerResponse(IsPortrait());
  _headline->Animate();
  ListCars();
  const std::string refund = StringHelpers::FormatValueCommas(_deprecatedCarsData->RefundValue());
  _messageLabelTop->SetText(UICopy::Setup_CarRemoval_Description()->copy());
  _messageLabelMid->SetText(UICopy::Setup_CarRemoval_Compensation()->Vars(refund));
  _caseImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiCases, "case_Legendary"));
  _background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEvent_Background"));
}

void DeprecatedCarsPopup::ListCars() {
  for (const std::string& id : _deprecatedCarsData->DeprecatedCarsList()) {
    const Row<DCar> car = Data_Cars::car().Item(id).Get();
    if (!car) continue;  // unknown to this version of the game
    // Each line is a copy of the template under the same parent, so it takes its place in the same
    // layout.
    const Ref<SceneObject> line = _carLabelToClone->object->Copy(_carLabelToClone->object->Parent());
    line->Get<TextLabel>()->SetText("• " + car->GetModelAndManufacturer());
  }
  // Hidden only after the loop, so the copies are taken from a template that is still active. With
  // no known car, no line remains.
  _carLabelToClone->object->SetActive(false);
}

// Shows the two parts of the headline on two lines in portrait, and on one in landscape.
void DeprecatedCarsPopup::TriggerResponse(bool isPortrait) {
  const Row<DCopy> headline = UICopy::Setup_CarRemoval_Header();
  const std::string firstPart = headline->NameSplit();
  const std::string secondPart = headline->DescriptionSplit();
  // With the parts "A" and "B", portrait shows "A" above "B", while landscape shows "A B" on the
  // upper label and empties the lower one.
  _headlineLabelTop->SetText(isPortrait ? firstPart : firstPart + " " + secondPart);
  _headlineLabelBot->SetText(isPortrait ? secondPart : "");
}

void DeprecatedCarsPopup::Claim() {
  // Shown before the request is sent, so that Hide in the answer can't come first.
  UI::Spinner::Show();
  _deprecatedCarsData->Claim(To<&DeprecatedCarsPopup::OnDeprecatedCarsClaimed>(this));
}

// After a success, the screen that opens the case closes all popups. After an error, this popup stays open for another try.
void DeprecatedCarsPopup::OnDeprecatedCarsClaimed(Row<DServerCall> item, int error) {
  // Hidden for either outcome and before the error is shown, otherwise the spinner would stay on
  // the screen after a failed claim.
  UI::Spinner::Hide();
  if (error != ErrorCode::SUCCESS) ShowUnhandledError(item, error);
}
