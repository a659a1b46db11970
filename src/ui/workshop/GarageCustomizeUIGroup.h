#pragma once
#include "game/profile/UserCarData.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class GarageCarViewCustomize;

// One of the workshop's three views, of which one is shown at a time: the signs on the car, the parts of one kind, complete looks.
class GarageCustomizeUIGroup : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void SetActive(bool to);
  bool IsShown() const { return active; }

 protected:
  // Called after the view has appeared or disappeared.
  virtual void OnActivated() {}
  virtual void OnDeactivated() {}
  GarageCarViewCustomize& CustomizeUi() const;                  // the workshop's interface, which contains the three views
  engine::Ref<KovraEngine::Vehicles::Vehicle> Vehicle() const;  // the car in the workshop

 private:
  bool active = false;  // set by SetActive; the template's object may be active before
};
