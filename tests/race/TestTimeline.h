#pragma once
#include <memory>
#include "engine/animation/Timeline.h"
#include "tests/World.h"

// A timeline with one track. Add the clips to the track before it plays.
template <class Track> struct TestTimeline {
  engine::Ref<engine::TimelineDirector> director = world::Make<engine::TimelineDirector>();
  std::shared_ptr<engine::Timeline> timeline = std::make_shared<engine::Timeline>();
  std::shared_ptr<Track> track = std::make_shared<Track>("track");

  // target: the object that the track controls
  explicit TestTimeline(engine::Ref<engine::SceneObject> target = nullptr) {
    timeline->tracks = {track};
    director->SetTimeline(timeline);
    if (target) director->SetBinding(*track, target);
  }
};
