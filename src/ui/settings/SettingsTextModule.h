#pragma once
#include "engine/interface/Controls.h"
#include "toolkit/framework/UIModule.h"

namespace UI {

// The credits or the legal texts, as one long text that can be scrolled.
class SettingsTextModule : public UIModule {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  bool credits = false;  // true: shows the credits; false: the legal texts
  engine::Ref<engine::TextLabel> contentLabel;
};

}  // namespace UI
