// Measures frames with a screen of 200 images and 200 texts: while 60 images move, while nothing moves, and without the screen.
#include <benchmark/benchmark.h>
#include "engine/animation/Tween.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"

using namespace engine;

static void RunFrames(int count) {
  for (int i = 0; i < count; ++i) RunFrame(.01);
}

// Adds an image with a text on it.
static void AddBox(Ref<SceneObject> canvas, int index) {
  constexpr int columns = 10;
  const Vector2 first(60, 50);      // centre of the first box, from the bottom left corner
  const Vector2 distance(100, 90);  // between the centres of neighbouring boxes
  const Vector2 cell(float(index % columns), float(index / columns));
  const Ref<SceneObject> box = SceneObject::Create("Box", canvas);
  RectOf(box)->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .position = first + cell * distance, .size = {90, 80}});
  box->Add<Image>()->SetSprite("shape/cut12");

  const Ref<TextLabel> label = SceneObject::Create("Label", box)->Add<TextLabel>();
  label->rect.Stretch();
  label->SetText("Place " + std::to_string(index));
  label->SetFontSize(22);
}

static Ref<SceneObject> MakeScreen() {
  Reset();
  Screen::SetDeviceSize(216, 384);  // small, since software rendering may be used
  if (!Display::IsOpen()) Display::Open(Display::Kind::OffScreen);
  const Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  for (int i = 0; i < 200; ++i) AddBox(canvas, i);
  RunFrames(1);
  return canvas;
}

static void Moving(benchmark::State& state) {
  const Ref<SceneObject> canvas = MakeScreen();
  for (int i = 0; i < 60; ++i)
    Tween::AnchorMoveX(RectOf(canvas->Children()[size_t(i)].get()), /*x=*/500, /*duration=*/1)->SetLoops(-1, LoopType::Yoyo);
  RunFrames(100);  // 1 s, so that each tween has run once
  for (auto _ : state) RunFrames(1);
}
BENCHMARK(Moving)->Unit(benchmark::kMicrosecond);

static void Still(benchmark::State& state) {
  MakeScreen();
  for (auto _ : state) RunFrames(1);
}
BENCHMARK(Still)->Unit(benchmark::kMicrosecond);

static void Empty(benchmark::State& state) {
  MakeScreen()->Destroy();
  for (auto _ : state) RunFrames(1);
}
BENCHMARK(Empty)->Unit(benchmark::kMicrosecond);
