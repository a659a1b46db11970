#pragma once
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class GarageCarViewCustomize;

// One of the three views of the workshop, which replace one another: the signs on the car, the parts of one kind, whole looks.
class GarageCustomizeUIGroup : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void SetActive(bool to);
  bool IsShown() const { return active; }

 protected:
  virtual void OnActivated() {}
  virtual void OnDeactivated() {}
  GarageCarViewCustomize& CustomizeUi() const;                  // it stands in
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const;  // the car that is worked on

 private:
  bool active = false;
};
