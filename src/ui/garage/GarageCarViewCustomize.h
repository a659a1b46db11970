#pragma once
#include "engine/core/Routine.h"
#include "profile/UserCarData.h"
#include "ui/widgets/DataBinderBehaviour.h"

class KovraButton;

// The workshop over the car: its parts, its paint, its looks. The car view opens it once the car stands there.
class GarageCarViewCustomize : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void Open() {}
  void Close() {}
  bool CarWasCustomized() const { return false; }      // in this opening, and saved
  engine::Routine SaveChangesIfRequiredAsync() { return {}; }

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnBackClicked();
  engine::Ref<KovraButton> m_ButtonBack;
};
