#include "race/session/ITachoDataProvider.h"
#include "tests/ui/framework/Interface.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITacho.h"

using namespace engine;
using namespace world;
using namespace UI;

TEST_F(Interface, TheFingerAtTheDialGoesWithTheFirstPress) {
  Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
  for (float wait : {.05f, 1.f}) {
    tacho->ShowThumbTutorial();
    Play(wait);
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    tacho->OnTachoInput(1);
    Play(.5);
    tacho->ShowThumbTutorial();  // too late
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_TRUE(tacho->object->Nearest("ThumbControl")->Get<UIThumbprint>()->ThumbImage());  // back in its place
    tacho->OnTachoInput(0);
  }
  EXPECT_FALSE(logged.Has("after its destruction"));
}
