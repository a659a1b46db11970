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

// ---- an option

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

// ---- the list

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

void GarageGridFilterControl::SetOpen(bool open) {
  m_FilterButtonContainer->object->SetActive(open);
  m_ModalBackground->object->SetActive(open);
  if (open) object->SetAsLastSibling();  // moves the filters in front of the cards
}

static std::vector<eCarType> AvailableFilters() {
  const UserGarageData& garage = Storage::User().GarageData();
  std::vector<eCarType> filters{
      eCarType::Hero, eCarType::Hyper, eCarType::Super, eCarType::Sport, eCarType::Street, eCarType::Muscle, eCarType::Classic};
  if (garage.GetNumberOfCarsInGarage(LoanedCars::Include) > 0) filters.push_back(eCarType::Owned);
  if (garage.IsAnyCarUpgradeable()) filters.push_back(eCarType::UpgradeReady);
  filters.push_back(eCarType::None);  // all cars
  return filters;
}

void GarageGridFilterControl::ShowCurrentFilter() { m_CurrentFilterLabel->SetText(DCar::GetCategoryFilterCopy(currentFilter)); }

void GarageGridFilterControl::UpdateFilters() {
  const std::vector<eCarType> filters = AvailableFilters();
  if (!std::ranges::count(filters, currentFilter)) currentFilter = eCarType::None;  // no car is left for that filter
  while (filterButtons.size() < filters.size()) {
    const Ref<CarsGridFilterButton> button =
        m_FilterButtonPrefab->object->Copy(m_FilterButtonContainer->object)->Get<CarsGridFilterButton>();
    button->OnPressed = To<&GarageGridFilterControl::OnFilterButtonClicked>(this);
    filterButtons.push_back(button);
  }

  for (size_t i = 0; i < filterButtons.size(); ++i) {
    const bool isUsed = i < filters.size();
    filterButtons[i]->object->SetActive(isUsed);
    if (!isUsed) continue;
    filterButtons[i]->Init(filters[i]);
    filterButtons[i]->SetState(filters[i] == currentFilter);
  }
  ShowCurrentFilter();
}

void GarageGridFilterControl::SetActiveFilter(eCarType filter) {
  if (currentFilter == filter) return;
  currentFilter = filter;
  ShowCurrentFilter();
  for (auto& button : filterButtons) button->SetState(button->CarType() == filter);
  FilterChanged(filter);
}

void GarageGridFilterControl::RefreshFilterButtonsCopy() {
  for (auto& button : filterButtons) button->SetLabelCategoryCopy();
  ShowCurrentFilter();
}
