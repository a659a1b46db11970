// Measures a screen with 400 elements, while 60 tweens run and while nothing moves.
#include <benchmark/benchmark.h>
#include "engine/animation/Tween.h"
#include "engine/core/Core.h"
#include "engine/interface/Canvas.h"
#include "engine/render/Display.h"
#include "engine/window/Screen.h"

using namespace engine;

static Ref<SceneObject> MakeScreen() {
  Reset();
  Screen::SetDeviceSize(216, 384);  // small, since software rendering may be used
  if (!Display::IsOpen()) Display::Open(Display::Kind::OffScreen);
  auto canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  for (int i = 0; i < 200; ++i) {  // an image with a text
    auto box = SceneObject::Create("Box", canvas);
    const Vector2 position(60 + float(i % 10) * 100, 50 + float(i / 10) * 90);
    RectOf(box)->SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .position = position, .size = {90, 80}});
    box->Add<Image>()->SetSprite("shape/cut12");
    auto label = SceneObject::Create("Label", box)->Add<TextLabel>();
    label->rect.Stretch();
    label->SetText("Place " + std::to_string(i));
    label->SetFontSize(22);
  }
  RunFrame(.01);
  return canvas;
}

static void Moving(benchmark::State& state) {
  auto canvas = MakeScreen();
  for (int i = 0; i < 60; ++i)
    Tween::AnchorMoveX(RectOf(canvas->Children()[size_t(i)].get()), 500, 1)->SetLoops(-1, LoopType::Yoyo);
  for (int i = 0; i < 100; ++i) RunFrame(.01);  // 1 s, so that each tween has run once
  for (auto _ : state) RunFrame(.01);
}
BENCHMARK(Moving)->Unit(benchmark::kMicrosecond);

static void Still(benchmark::State& state) {
  MakeScreen();
  for (auto _ : state) RunFrame(.01);
}
BENCHMARK(Still)->Unit(benchmark::kMicrosecond);

static void Empty(benchmark::State& state) {  // a frame without any interface
  MakeScreen()->Destroy();
  for (auto _ : state) RunFrame(.01);
}
BENCHMARK(Empty)->Unit(benchmark::kMicrosecond);
