/*
 * Runs a customise view that offers only the way back: AtCreation switches off five named child
 * groups, and the back button returns the car view to CarInfo mode.
 */
#include "ui/garage/GarageCarViewCustomize.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "ui/garage/GarageCarView.h"
#include "ui/widgets/KovraButton.h"

using namespace engine;

REGISTER(GarageCarViewCustomize);

void GarageCarViewCustomize::Declare(Declaration& d) { Component::Declare(d); FIELD(m_ButtonBack); }
void GarageCarViewCustomize::AtCreation() {
  m_ButtonBack->onClick.Add<&GarageCarViewCustomize::OnBackClicked>(this);
  for (const char* later : {"NodeSelector", "PartSelector", "PresetSelector", "MainModule", "SaveButtonsGroup"}) object->Child(later)->SetActive(false);
}
// Looks the car view up on each click instead of storing it.
void GarageCarViewCustomize::OnBackClicked() { object->Get<GarageCarView>(Reach::Above)->GotoViewMode(GarageCarView::ViewMode::CarInfo); }
