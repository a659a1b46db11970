#include "ui/garage/GarageGridFilterControl.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

REGISTER(CarsGridFilterButton);
REGISTER(GarageGridFilterControl);

// ---- CarsGridFilterButton

void CarsGridFilterButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(mark);
  FIELD(label);
}

void CarsGridFilterButton::AtCreation() { object->Get<KovraButton>()->onClick.Add<&CarsGridFilterButton::OnClicked>(this); }

void CarsGridFilterButton::Init(eCarType type) {
  carType = type;
  SetLabelCategoryCopy();
}

void CarsGridFilterButton::SetLabelCategoryCopy() { label->SetText(DCar::GetCategoryFilterCopy(carType)); }

void CarsGridFilterButton::SetState(bool selected) {
  mark->SetActive(selected);
  label->SetColor(selected ? UIColors::Font_Black : UIColors::Font_White);
}

// ---- GarageGridFilterControl

void GarageGridFilterControl::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CurrentFilterButton);
  FIELD(m_ModalBackground);
  FIELD(m_CurrentFilterLabel);
  FIELD(m_FilterButtonPrefab);
  FIELD(m_FilterButtonContainer);
}

void GarageGridFilterControl::AtCreation() {
  m_FilterButtonPrefab->object->SetActive(false);
  m_CurrentFilterButton->onClick.Add<&GarageGridFilterControl::OnCurrentClicked>(this);
  m_ModalBackground->onClick.Add<&GarageGridFilterControl::HideFilterList>(this);
  UIScreenManager::LanguageChanged.Add<&GarageGridFilterControl::RefreshFilterButtonsCopy>(this);
}

// ---- the selected option

void GarageGridFilterControl::SetActiveFilter(eCarType filter) {
  if (currentFilter == filter) return;
  currentFilter = filter;
  ShowCurrentFilter();
  for (auto& button : filterButtons) button->SetState(button->CarType() == filter);
  FilterChanged(filter);
}

void GarageGridFilterControl::ShowCurrentFilter() { m_CurrentFilterLabel->SetText(DCar::GetCategoryFilterCopy(currentFilter)); }

void GarageGridFilterControl::RefreshFilterButtonsCopy() {
  for (auto& button : filterButtons) button->SetLabelCategoryCopy();
  ShowCurrentFilter();
}

// ---- the list of options

static std::vector<eCarType> AvailableFilters() {
  const UserGarageData& garage = Storage::User().GarageData();
  std::vector<eCarType> filters{
      eCarType::Hero, eCarType::Hyper, eCarType::Super, eCarType::Sport, eCarType::Street, eCarType::Muscle, eCarType::Classic};
  if (garage.GetNumberOfCarsInGarage(LoanedCars::Include) > 0) filters.push_back(eCarType::Owned);
  if (garage.IsAnyCarUpgradeable()) filters.push_back(eCarType::UpgradeReady);
  filters.push_back(eCarType::None);  // all cars
  return filters;
}

void GarageGridFilterControl::UpdateFilters() {
  const std::vector<eCarType> filters = AvailableFilters();
  const bool isStillAvailable = std::ranges::find(filters, currentFilter) != filters.end();
  if (!isStillAvailable) currentFilter = eCarType::None;
  ShowCurrentFilter();

  for (auto& button : filterButtons) button->object->Destroy();
  filterButtons.clear();
  for (eCarType filter : filters) AddFilterButton(filter);
}

void GarageGridFilterControl::AddFilterButton(eCarType filter) {
  const Ref<SceneObject> copy = m_FilterButtonPrefab->object->Copy(m_FilterButtonContainer->object);
  copy->SetActive(true);
  const Ref<CarsGridFilterButton> button = copy->Get<CarsGridFilterButton>();
  button->Init(filter);
  button->SetState(filter == currentFilter);
  button->OnPressed = To<&GarageGridFilterControl::OnFilterButtonClicked>(this);
  filterButtons.push_back(button);
}

void GarageGridFilterControl::OnFilterButtonClicked(eCarType filter) {
  HideFilterList();
  SetActiveFilter(filter);
}

void GarageGridFilterControl::SetOpen(bool open) {
  m_FilterButtonContainer->object->SetActive(open);
  m_ModalBackground->object->SetActive(open);
  if (open) object->SetAsLastSibling();  // moves the filters in front of the cards
}
