#include "ui/garage/GarageGridView.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;
using UI::Popups::ConversationPopup;

REGISTER(GarageGridView);

void GarageGridView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_GridList);
  FIELD(objectiveGroup);
  FIELD(takesLentCars);
}

void GarageGridView::AtCreation() {
  m_GridList->ItemClicked = To<&GarageGridView::OnGridItemClicked>(this);
  m_GridList->BeforeRelayout = To<&GarageGridView::ReleasePointedView>(this);
  m_GridList->AfterRelayout = To<&GarageGridView::PointAgain>(this);
}

void GarageGridView::AtDisable() {
  m_GridList->StopScrolling();
  CarThumbs::UnloadFlaggedThumbs();
}

// Breaks a reference cycle: the callbacks may reference this view.
void GarageGridView::AtDestruction() {
  garageCarPopupSettings = {};
  GarageCarPopupOpened = GarageCarPopupClosed = nullptr;
}

// ---- sections

GarageGridView::Model GarageGridView::MakeModel(const std::string& viewPrefab) const {
  Model model = MakeShared<GarageGridSectionModel>();
  model->ViewPrefab = viewPrefab;
  model->CarOverrides = cars.CarOverrides;
  model->RaceContext = raceContext;
  return model;
}

GarageGridList::Models GarageGridView::MakeSections() const {
  const UserGarageData& garage = Storage::User().GarageData();
  Model unlocked = MakeModel("garage/unlocked-cars");
  std::map<int, Model> lockedByLevel;
  for (Row<DCar> car : cars.CarList) {
    const bool isLocked = !garage.IsCarInGarage(car, LoanedCars::Include) && !car->HasUserLevelUnlockBeenMet();
    Model& section = isLocked ? lockedByLevel[car->userUnlockLevel] : unlocked;
    if (!section) section = MakeModel("garage/locked-cars");  // the first car of its level
    section->CarList.push_back(car);
  }

  GarageGridList::Models sections;
  if (!objectiveGroup.empty()) sections.push_back(MakeModel(objectiveGroup));  // describes the race; has no cars
  if (!unlocked->CarList.empty()) sections.push_back(unlocked);
  for (auto& [level, locked] : lockedByLevel) sections.push_back(locked);
  return sections;
}

void GarageGridView::Refresh() {
  if (sortFunction) std::ranges::stable_sort(cars.CarList, [this](Row<DCar> a, Row<DCar> b) { return sortFunction(a, b) < 0; });
  m_GridList->RefreshList(MakeSections(), recommendedCars);
  if (Storage::User().TutorialData().IsCarRestricted()) ShowFinger();
}

// ---- the finger that points at the car that a tutorial requires

// Returns "" if no car is required.
static std::string TutorialCarId() {
  const UserTutorialData& tutorials = Storage::User().TutorialData();
  const std::string defaultCar = Data_Cars::Settings().Globals()->defaultCar;
  const bool isVersusTutorial =
      tutorials.IsTutorialInProgress(Tutorial::VersusRace1) || tutorials.IsTutorialInProgress(Tutorial::VersusRace2);
  if (isVersusTutorial) return defaultCar;

  if (!tutorials.IsTutorialInProgress(Tutorial::EndlessTakedown)) return "";
  const Row<DCar> takedownCar = Data_Cars::car().challenger1970();  // players get this car from the case of the second tutorial
  const bool hasTakedownCar = Storage::User().GarageData().IsCarInGarage(takedownCar, LoanedCars::Include);
  return hasTakedownCar ? takedownCar->id : defaultCar;
}

// Returns null if no car is required, or if it isn't visible.
Ref<GarageGridItemView> GarageGridView::FindViewOfTutorialCar() const {
  const std::string id = TutorialCarId();
  return id.empty() ? nullptr : m_GridList->GridItemViewPool().Find(id);
}

void GarageGridView::ShowFinger() {
  const Ref<GarageGridItemView> target = FindViewOfTutorialCar();
  if (!target) return;
  constexpr int orderAboveList = 2;  // the canvases of the list and of its popup have lower drawing orders
  if (const Ref<ConversationPopup> finger = ConversationPopup::ShowFingerPopup(target->RectTransform()))
    finger->Canvas()->DrawSeparately(orderAboveList);
}

// Returns the popup that shows the finger; null if there is none.
static Ref<ConversationPopup> FindFinger() {
  const Ref<UIPopupManager> popupManager = UIPopupManager::Instance();
  return popupManager ? popupManager->GetPopupInstance<ConversationPopup>(UIPopupType::Conversation) : nullptr;
}

// While the finger points at the view of a car, that view is a child of the finger's popup. Returns it to the list.
void GarageGridView::ReleasePointedView() {
  const Ref<ConversationPopup> finger = FindFinger();
  if (!finger) return;
  const auto isPointedAt = [&](const Ref<GarageGridItemView>& view) {
    return view->object->Get<ConversationPopup>(Scope::Ancestors) == finger;
  };
  if (!std::ranges::any_of(m_GridList->GridItemViewPool().InUse(), isPointedAt)) return;
  finger->RepositionFingerPopup(nullptr);
  isFingerReleased = true;
}

void GarageGridView::PointAgain() {
  if (!std::exchange(isFingerReleased, false)) return;
  const Ref<ConversationPopup> finger = FindFinger();
  const Ref<GarageGridItemView> target = FindViewOfTutorialCar();
  if (finger && target) finger->RepositionFingerPopup(target->RectTransform());
}

// ---- taps

void GarageGridView::OnGridItemClicked(Ref<GarageGridItemView> item) {
  const Row<DCar> car = item->CarData();
  if (!car) return;
  m_GridList->StopScrolling();
  if (item->IsLoaned() && !takesLentCars) return ShowEventOf(*item);
  std::vector<std::string> label{car->id};
  if (item->IsLocked()) label.push_back("Locked");
  Data_Common::Tracking().Event_Garage()->LogEvent({.action = {"Press"}, .label = label});
  OpenCar(car);
}

// Says for which event the car is on loan.
void GarageGridView::ShowEventOf(GarageGridItemView& carOnLoan) {
  Data_Audio::sounds().UIGameSetupNoRaceClick()->Play();
  const Shared<SpecialEventInfo> event = Storage::User().ProgressData().GetSpecialEventInfoForCar(carOnLoan.CarData());
  if (!event) return;
  const std::string text = UICopy::General_RestrictedCar()->Vars(event->SpecialEvent()->Name());
  const RectTransform& cardRect = *carOnLoan.RectTransform();
  const Vector2 cardCenter(cardRect.TransformPoint(Vector3(cardRect.Rect().Center(), 0)));
  AnimationHelper::AnimateFloatingText("on_loan_" + carOnLoan.CarData()->id, text, cardCenter, &m_GridList->rect);
}

void GarageGridView::OpenCar(Row<DCar> car) {
  GarageCarViewData& view = garageCarPopupSettings.GarageViewData;
  static_cast<GarageCarCollection&>(view) = cars;  // keeps all other settings
  view.SelectedCar = car;
  garageCarPopupSettings.OnClosed = To<&GarageGridView::OnGarageClosed>(this);
  if (Ref<GarageCarPopup> popup = GarageCarPopup::Open(garageCarPopupSettings)) StartRoutine(NotifyOnceVisible(popup));
}

Routine GarageGridView::NotifyOnceVisible(Ref<GarageCarPopup> popup) {
  co_await NextFrame();  // listeners hide the list, which would leave the screen empty for a frame
  if (popup) GarageCarPopupOpened(popup);
}

void GarageGridView::OnGarageClosed(Ref<UIPopupBase> popup) {
  if (IsDestroyed()) return;
  RefreshItemStates();
  GarageCarPopupClosed(popup.As<GarageCarPopup>());
}
