#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// Shows the date on which it is enabled, by the device's clock.
class TextDate : public engine::Component {
 public:
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

 private:
  std::string m_Format = "dd MM yyyy";         // dd, MM and yyyy are replaced
  engine::Ref<engine::TextLabel> m_TextField;  // default: the label on the same object
};
