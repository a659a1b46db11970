#include "engine/input/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

namespace {

struct Stage1 {
  Ref<SceneObject> canvas;
  Ref<PointerDispatcher> dispatcher;
  Stage1() {
    Screen::SetDeviceSize(1080, 1920);
    Screen::Update();
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>();
    dispatcher = canvas->Add<PointerDispatcher>();
    Frames();
  }
  Ref<RectTransform> Box(const char* name, Ref<SceneObject> parent, Vector2 at, Vector2 size) {
    auto rect = RectOf(SceneObject::Create(name, parent));
    rect->SetPlace({{0, 0}, {0, 0}, {0, 0}, at, size});
    rect->object->Add<Image>();
    return rect;
  }
  // A list, 400 units wide, at the lower left. Returns its content.
  Ref<RectTransform> List(float height, float contentHeight) {
    auto view = Box("View", canvas, {0, 0}, {400, height});
    auto content = Box("Content", view->object, {0, 0}, {400, contentHeight});
    content->SetPlace({{0, 1}, {1, 1}, {.5f, 1}, {0, 0}, {0, contentHeight}});
    view->object->Add<ScrollView>()->SetContent(content);
    return content;
  }
  static void Flick() {  // flicks the list, which then glides on
    Input::TouchDown(0, {200, 100});
    for (int i = 1; i <= 5; ++i) {
      Frames();
      Input::TouchMove(0, {200, 100 + i * 40});
    }
    Input::TouchUp(0);
  }
  static void Tap(Vector2 at, int id = 0) {
    Input::TouchDown(id, at);
    Frames(2);
    Input::TouchUp(id);
    Frames(2);
  }
};

int Count(Ref<Button> button, auto&& play) {
  int clicks = 0;
  auto hearing = button->onClick.Add([&] { ++clicks; });
  play();
  return clicks;
}

}  // namespace

TEST(Pointer, AClickNeedsPressAndReleaseOverTheButton) {
  Stage1 s;
  auto button = s.Box("Button", s.canvas, {100, 100}, {200, 100})->object->Add<Button>();
  s.Box("Label", button->object, {0, 0}, {200, 100});  // on top of the button, which gets its clicks
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 1);
  const auto clicksAfterPressAnd = [&](auto&& action) {
    return Count(button, [&] {
      Input::TouchDown(0, {150, 150});
      Frames(2);
      action();
      Frames(2);
    });
  };
  const auto releaseElsewhere = [] {
    Input::TouchMove(0, {500, 500});
    Frames(2);
    Input::TouchUp(0);
  };
  const auto releaseWhileLocked = [&] {
    s.dispatcher->SetEnabled(false);
    Input::TouchUp(0);
  };
  EXPECT_EQ(clicksAfterPressAnd(releaseElsewhere), 0);
  EXPECT_EQ(clicksAfterPressAnd([] { Input::TouchCancel(0); }), 0);
  EXPECT_EQ(clicksAfterPressAnd(releaseWhileLocked), 0);
  s.dispatcher->SetEnabled(true);
  button->SetInteractable(false);
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 0);
  button->SetInteractable(true);
  auto group = s.canvas->Add<CanvasGroup>();
  group->SetInteractable(false);
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 0);
  group->SetInteractable(true);
  s.dispatcher->SetEnabled(false);
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 0);
  s.dispatcher->SetEnabled(true);
  auto cover = s.Box("Cover", s.canvas, {0, 0}, {1000, 1000});
  cover->parts.graphic->SetColor({0, 0, 0, 0});  // invisible, but it blocks clicks
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 0);
  cover->parts.graphic->SetTouchTarget(false);
  EXPECT_EQ(Count(button, [&] { s.Tap({150, 150}); }), 1);
  auto window = s.Box("Window", s.canvas, {500, 100}, {200, 100});
  window->object->Add<Mask>();
  auto row = s.Box("Row", window->object, {0, 0}, {200, 400})->object->Add<Button>();
  EXPECT_EQ(Count(row, [&] { s.Tap({600, 150}); }), 1);
  EXPECT_EQ(Count(row, [&] { s.Tap({600, 400}); }), 0) << "nobody sees it there";
}

// Double-clicking a popup's close button must not press what is below it.
TEST(Pointer, ADoubleClickPressesNothingThatItHasUncovered) {
  Stage1 s;
  auto below = s.Box("Below", s.canvas, {100, 100}, {200, 100})->object->Add<Button>();
  auto above = s.Box("Above", s.canvas, {100, 100}, {200, 100})->object->Add<Button>();
  auto closing = above->onClick.Add([&] { above->object->Destroy(); });
  EXPECT_EQ(Count(below,
                [&] {
                  s.Tap({150, 150});
                  s.Tap({150, 150});
                }),
      0);
  EXPECT_FALSE(above);
  EXPECT_EQ(Count(below, [&] { s.Tap({150, 150}); }), 1) << "who goes on tapping is kept waiting by one tap only";
}

// Double-clicking a button that opens a popup must not press the popup's purchase button.
TEST(Pointer, ADoubleClickPressesNothingThatItHasOpened) {
  Stage1 s;
  auto opens = s.Box("Opens", s.canvas, {100, 100}, {200, 100})->object->Add<Button>();
  auto buys = s.Box("Buys", s.canvas, {100, 100}, {200, 100})->object->Add<Button>();
  buys->object->SetActive(false);
  auto opening = opens->onClick.Add([&] { buys->object->SetActive(true); });
  EXPECT_EQ(Count(buys,
                [&] {
                  s.Tap({150, 150});
                  Play(.3);
                  s.Tap({153, 148});
                }),
      0);
  EXPECT_EQ(Count(buys, [&] { s.Tap({150, 150}); }), 1);
}

// In a small window, two buttons are only a few pixels apart, which must not look like a double click.
TEST(Pointer, TwoButtonsPressedSoonAfterEachOtherCountAtAnyResolution) {
  Stage1 s;
  for (const int width : {1080, 360}) {
    Screen::SetDeviceSize(width, width * 16 / 9);
    Frames(2);
    const float unit = s.canvas->Get<Canvas>()->ScaleFactor();
    auto first = s.Box("First", s.canvas, {100, 100}, {100, 100})->object->Add<Button>();
    auto next = s.Box("Next", s.canvas, {200, 100}, {100, 100})->object->Add<Button>();
    auto going = first->onClick.Add([&] { first->object->Destroy(); });
    EXPECT_EQ(Count(next,
                  [&] {
                    s.Tap(Vector2(150, 150) * unit);
                    s.Tap(Vector2(250, 150) * unit);
                  }),
        1)
        << width;
    EXPECT_FALSE(first);
    next->object->Destroy();
  }
}

// Small buttons also react to touches within a fingertip's distance, except on a neighbour, or if something covers them.
TEST(Pointer, SmallButtonsReactToNearbyTouches) {
  Stage1 s;
  s.Box("Panel", s.canvas, {0, 0}, {600, 600});
  auto small = s.Box("Small", s.canvas, {100, 100}, {40, 40})->object->Add<Button>();
  auto neighbour = s.Box("Neighbour", s.canvas, {145, 100}, {200, 200})->object->Add<Button>();
  EXPECT_EQ(Count(small, [&] { s.Tap({75, 120}); }), 1);
  EXPECT_EQ(Count(small, [&] { s.Tap({60, 120}); }), 0);
  EXPECT_EQ(Count(neighbour, [&] { s.Tap({150, 120}); }), 1);
  s.Box("Cover", s.canvas, {0, 0}, {600, 600});
  EXPECT_EQ(Count(small, [&] { s.Tap({75, 120}); }), 0);
}

TEST(Pointer, AButtonThatShrinksUnderTheFingerIsPressedAtItsRimToo) {
  Stage1 s;
  const auto rect = s.Box("Button", s.canvas, {100, 100}, {200, 100});
  const auto button = rect->object->Add<Button>();
  auto shrinkWhilePressed = [&](Vector2 released) {
    Input::TouchDown(0, {298, 198});
    Frames(2);
    rect->SetLocalScale(Vector3(.9f));
    Input::TouchMove(0, released);
    Frames(2);
    Input::TouchUp(0);
    Frames(2);
    rect->SetLocalScale(Vector3(1));
  };
  EXPECT_EQ(Count(button, [&] { shrinkWhilePressed({297, 198}); }), 1);
  EXPECT_EQ(Count(button, [&] { shrinkWhilePressed({340, 198}); }), 0);
}

TEST(Pointer, ADragThatBeginsOnAButtonScrollsItsList) {
  Stage1 s;
  auto content = s.List(400, 1000);
  auto scroll = content->object->Parent()->Get<ScrollView>();
  auto button = s.Box("Button", content->object, {0, 0}, {400, 1000})->object->Add<Button>();
  EXPECT_EQ(Count(button,
                [&] {
                  Input::TouchDown(0, {200, 100});
                  Frames(2);
                  Input::TouchMove(0, {205, 108});  // fingers always move a little
                  Frames(2);
                  Input::TouchUp(0);
                  Frames(2);
                }),
      1);
  const int clicks = Count(button, [&] {
    Input::TouchDown(0, {200, 100});
    Frames(2);
    for (int i = 1; i <= 10; ++i) {
      Input::TouchMove(0, {200, 100 + i * 20});
      Frames();
    }
    EXPECT_NEAR(content->AnchoredPosition().y, 200, 1);
    EXPECT_TRUE(scroll->IsDragging());
    Input::TouchDown(1, {200, 100});
    Frames(2);
    Input::TouchMove(1, {200, 150});
    Frames(2);
    Input::TouchMove(0, {200, 350});
    Frames(2);
    EXPECT_NEAR(content->AnchoredPosition().y, 250, 1) << "two fingers lead it no farther than one";
    Input::TouchUp(1);
    Input::TouchUp(0);
    Frames(2);
  });
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(content->AnchoredPosition().y, 200);  // glides on
  Play(3);
  EXPECT_LE(content->AnchoredPosition().y, 600.1f);
  scroll->SetNormalizedPosition({0, 1});
  EXPECT_NEAR(content->AnchoredPosition().y, 0, .1f);
  scroll->SetNormalizedPosition({0, 0});
  EXPECT_NEAR(content->AnchoredPosition().y, 600, .1f);
  EXPECT_NEAR(scroll->NormalizedPosition().y, 0, .01f);

  Input::TouchDown(0, {200, 100});  // beyond its end, the list follows the finger less, and then returns
  Frames(2);
  Input::TouchMove(0, {200, 380});
  Frames(2);
  EXPECT_GT(content->AnchoredPosition().y, 620);
  EXPECT_LT(content->AnchoredPosition().y, 800);
  Input::TouchUp(0);
  Play(2);
  EXPECT_NEAR(content->AnchoredPosition().y, 600, .1f);
}

// On a slow machine, a whole flick may happen between two frames.
TEST(Pointer, AFlickCarriesAListAsFarAtAnyFrameRate) {
  for (const int rate : {60, 30, 15})
    for (const double begins : {0., .3, .6}) {  // start of the flick, as a fraction of a frame
      Reset();
      Stage1 s;
      auto content = s.List(400, 9000);
      auto button = s.Box("Button", content->object, {0, 0}, {400, 9000})->object->Add<Button>();
      const int clicks = Count(button, [&] {
        constexpr int moves = 12;  // in 0.1 s
        int sent = 0;
        for (int frame = 0; frame < 3 * rate; ++frame) {
          for (; sent <= moves && (sent / 120. + begins / rate) * rate <= frame; ++sent)
            if (sent == 0) Input::TouchDown(0, {200, 100});
            else if (sent < moves) Input::TouchMove(0, {200, 100 + 200 * sent / moves});
            else Input::TouchUp(0);
          Frames(1, 1. / rate);
        }
      });
      EXPECT_EQ(clicks, 0) << rate;
      EXPECT_NEAR(content->AnchoredPosition().y, 950, 200) << rate << " from " << begins;
    }
}

TEST(Pointer, StoppingAGlidingListPressesNothing) {
  Stage1 s;
  auto content = s.List(400, 9000);
  auto button = s.Box("Button", content->object, {0, 0}, {400, 9000})->object->Add<Button>();
  for (const auto& [later, clicks] : {std::pair(.2, 0), {2.5, 1}}) {
    s.Flick();
    Play(later);
    EXPECT_EQ(Count(button, [&] { s.Tap({200, 200}); }), clicks) << "after " << later;
    const float stopped = content->AnchoredPosition().y;
    Play(.5);
    EXPECT_EQ(content->AnchoredPosition().y, stopped);
    EXPECT_EQ(Count(button, [&] { s.Tap({200, 200}); }), 1);
  }
}

// Stopping the list must not change the slider under the finger either.
TEST(Pointer, StoppingAGlidingListChangesNoSlider) {
  Stage1 s;
  auto content = s.List(400, 9000);
  auto slider = s.Box("Slider", content->object, {0, 0}, {400, 9000})->object->Add<Slider>();
  s.Flick();
  Play(.2);
  s.Tap({200, 200});
  const float stopped = content->AnchoredPosition().y;
  Play(.5);
  EXPECT_EQ(content->AnchoredPosition().y, stopped);
  EXPECT_EQ(slider->Value(), 0);
}

TEST(Pointer, ScrollingAListMayBeginOnASlider) {
  Stage1 s;
  auto content = s.List(800, 2000);
  auto slider = s.Box("Slider", content->object, {0, 1300}, {400, 100})->object->Add<Slider>();
  slider->SetValue(.2f);
  for (const auto& [way, chosen] : {std::pair(Vector2(3, 100), .2f), {{100, 30}, .75f}, {{0, 0}, .5f}}) {
    Input::TouchDown(0, {200, 150});
    for (int step = 1; step <= 5; ++step) {
      Frames();
      EXPECT_TRUE(way.y < 100 || slider->Value() == .2f) << "whatever it sets is heard and seen at once";
      Input::TouchMove(0, Vector2(200, 150) + way * (float(step) / 5));
    }
    Frames();
    EXPECT_NEAR(content->AnchoredPosition().y, way.y == 100 ? 100 : 0, 1);
    Input::TouchUp(0);
    Play(5);
    EXPECT_NEAR(slider->Value(), chosen, .01f);
    content->SetAnchoredPosition({0, 0});
  }
}

// Wide lists scroll farther, since only a small part of them is visible at a time.
TEST(Pointer, WheelsAndTwoFingersScrollLists) {
  Stage1 s;
  auto content = s.Box("Content", s.Box("View", s.canvas, {0, 0}, {900, 900})->object, {0, 0}, {9000, 9000});
  auto list = content->object->Parent()->Add<ScrollView>();
  list->SetContent(content);
  Input::MouseMove({400, 400});
  struct {
    bool isWide;
    Vector2 notches, moved;
  } cases[] = {{false, {0, -2}, {0, 240}}, {false, {2, 0}, {0, 0}}, {true, {0, -2}, {-300, 0}}, {true, {2, .5f}, {-300, 0}}};
  for (auto& [isWide, notches, moved] : cases) {
    list->SetAxes(isWide, !isWide);
    content->SetPlace({{0, 1}, {0, 1}, {0, 1}, {0, 0}, {9000, 9000}});
    Input::Wheel(notches);
    Frames(2);
    EXPECT_EQ(content->AnchoredPosition(), moved);
  }
}

// The second thumb touches the screen before the first one leaves it.
TEST(Pointer, AlternatingThumbsScrollAList) {
  Stage1 s;
  auto content = s.List(800, 9000);
  float before = 0;
  const auto drag = [&](std::initializer_list<int> fingers, int from, int to) {
    for (int way = from; way <= to; way += 20) {
      for (const int finger : fingers) Input::TouchMove(finger, {200, 100 + 300 * (finger - 1) + way - (finger - 1) * 200});
      Frames();
      const float now = content->AnchoredPosition().y;
      EXPECT_NEAR(now - before, 30, 11) << way;  // both thumbs move while the second one takes over
      before = now;
    }
  };
  Input::TouchDown(1, {200, 100});
  Frames();
  drag({1}, 20, 200);
  Input::TouchDown(2, {200, 400});
  Frames();
  drag({1, 2}, 220, 300);
  Input::TouchUp(1);
  drag({2}, 320, 400);
}

TEST(Pointer, TwoFingersPressTwoButtons) {
  Stage1 s;
  auto a = s.Box("A", s.canvas, {0, 0}, {100, 100})->object->Add<Button>();
  auto b = s.Box("B", s.canvas, {200, 0}, {100, 100})->object->Add<Button>();
  EXPECT_EQ(Count(a,
                [&] {
                  EXPECT_EQ(Count(b,
                                [&] {
                                  Input::TouchDown(1, {50, 50});
                                  Input::TouchDown(2, {250, 50});
                                  Frames(2);
                                  EXPECT_EQ(s.dispatcher->Pointers(), 2);
                                  Input::TouchUp(1);
                                  Input::TouchUp(2);
                                  Frames(2);
                                }),
                      1);
                }),
      1);
}

TEST(Controls, ReportOnlyRealChanges) {
  Stage1 s;
  auto slider = s.Box("Slider", s.canvas, {0, 0}, {100, 20})->object->Add<Slider>();
  auto toggle = s.Box("Toggle", s.canvas, {0, 100}, {100, 100})->object->Add<Toggle>();
  int changes = 0;
  auto a = slider->onChange.Add([&] { ++changes; }), b = toggle->onChange.Add([&] { ++changes; });
  slider->SetRange(0, 10);
  slider->SetValue(5);
  slider->SetValue(5);
  slider->SetValue(12);
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(slider->Value(), 10);
  s.Tap({30, 10});
  EXPECT_EQ(changes, 3);
  EXPECT_LT(std::abs(slider->Value() - 3), .01f);
  slider->SetInteractable(false);
  s.Tap({70, 10});
  EXPECT_EQ(changes, 3);
  s.Tap({50, 150});
  toggle->SetValue(true);
  EXPECT_EQ(changes, 4);
  EXPECT_TRUE(toggle->Value());
}

TEST(Controls, ShowTheirValues) {
  const Stage1 s;
  const auto slider = Templates::Make("widgets/slider", s.canvas)->Get<Slider>();
  const auto toggle = Templates::Make("widgets/toggle", s.canvas)->Get<Toggle>();
  const auto part = [](const auto& control, const char* name) { return RectOf(control->object->Child(name)); };
  for (const float value : {.25f, .75f}) {
    slider->SetValue(value);
    toggle->SetValue(value > .5f);
    Frames();
    EXPECT_FLOAT_EQ(part(slider, "Fill")->Width(), value * 600);
    EXPECT_FLOAT_EQ(part(slider, "Handle")->Position().x - slider->rect.Position().x, (value - .5f) * 600);
    EXPECT_EQ(part(toggle, "Knob")->Position().x > toggle->rect.Position().x, toggle->Value());
  }
  const auto bar = Templates::Make("widgets/fill-bar", s.canvas)->Get<FillBar>();
  bar->SetValue(.5f, .2f);
  std::vector<float> filled;
  for (const auto& image : bar->object->All<Image>(Scope::Descendants)) filled.push_back(image->FillAmount());
  EXPECT_THAT(filled, testing::IsSupersetOf({.5f, .7f})) << "what is there, and what an upgrade adds";
}
