#include <gtest/gtest.h>
#include "core/splines/SplineParticles.h"
#include "core/splines/SplineTraveller.h"
#include "engine/core/Frame.h"
#include "engine/particles/ParticleSystem.h"
using namespace engine;
using namespace Norv::Splines;

static Ref<BezierSpline> MakeSpline() { return SceneObject::Create("spline")->Add<BezierSpline>(); }  // 3 m along x

TEST(BezierSpline, CurvesHaveEqualPartsOfTheRange) {
  const Ref<BezierSpline> spline = MakeSpline();
  EXPECT_EQ(spline->GetLocalPoint(.5f), Vector3(1.5f, 0, 0));
  EXPECT_EQ(spline->GetLocalPoint(2), Vector3(3, 0, 0)) << "clamped to the end";
  spline->AddCurve();
  EXPECT_EQ(spline->GetLocalPoint(.5f), spline->GetControlPoint(3));
}

TEST(BezierSpline, MirroredHandlesStayInLine) {
  const Ref<BezierSpline> spline = MakeSpline();
  spline->AddCurve();
  spline->SetControlPointMode(3, BezierControlPointMode::Mirrored);  // 3 is a key point, 2 and 4 are its handles
  spline->SetControlPoint(2, {2, 1, 0});
  EXPECT_EQ(spline->GetControlPoint(4), Vector3(4, -1, 0));
  spline->SetControlPoint(3, {3, 5, 0});
  EXPECT_EQ(spline->GetControlPoint(2), Vector3(2, 6, 0)) << "a handle moves with its key point";
}

TEST(BezierSpline, LoopEndsWhereItBegins) {
  const Ref<BezierSpline> spline = MakeSpline();
  spline->AddCurve();
  spline->SetLoop(true);
  EXPECT_EQ(spline->GetControlPoint(6), spline->GetControlPoint(0));
  spline->SetControlPoint(6, {1, 2, 3});
  EXPECT_EQ(spline->GetControlPoint(0), Vector3(1, 2, 3));
}

TEST(BezierSpline, CanBeRebuiltAfterItsLastCurveIsRemoved) {
  const Ref<BezierSpline> spline = MakeSpline();
  spline->RemoveCurve(0);
  EXPECT_THROW(spline->GetPoint(0), std::out_of_range);
  spline->SetLoop(true);
  spline->SetControlPoint(0, {5, 0, 0});
  spline->AddCurve();
  EXPECT_EQ(spline->CurveCount(), 1);
  EXPECT_EQ(spline->GetLocalPoint(1), Vector3(5, 0, 0)) << "the end of a loop is its first point";
}

TEST(SplineTraveller, SupportsAllTravelModes) {
  Clock::maxDelta = 1;  // frames of half a second aren't shortened
  struct Case {
    SplineTravelMode mode;
    std::vector<float> progress;  // expected progress after each half second
  };
  const Case cases[] = {
      {SplineTravelMode::Once, {.25f, .5f, .75f, 1, 1}},
      {SplineTravelMode::Loop, {.25f, .5f, .75f, 0, .25f}},
      {SplineTravelMode::PingPong, {.25f, .5f, .75f, 1, .75f, .5f, .25f, 0, .25f}},
  };
  for (const Case& c : cases) {
    const Ref<SplineTraveller> traveller = SceneObject::Create("rock")->Add<SplineTraveller>();
    traveller->SetSpline(MakeSpline());
    traveller->SetDuration(2);
    traveller->SetTravelMode(c.mode);
    for (float progress : c.progress) {
      RunFrame(.5);
      EXPECT_EQ(traveller->Progress(), progress) << EnumNames<SplineTravelMode>::Of(c.mode);
      EXPECT_NEAR(traveller->object->Transform()->Position().x, progress * 3, 1e-5f);
    }
  }
}

TEST(SplineTraveller, RestartsWhenItIsEnabledAgain) {
  const Ref<SplineTraveller> traveller = SceneObject::Create("rock")->Add<SplineTraveller>();
  traveller->SetDuration(2);
  traveller->SetTime(5);
  EXPECT_EQ(traveller->Time(), 2) << "clamped to its duration";
  traveller->object->SetActive(false);
  traveller->object->SetActive(true);
  EXPECT_EQ(traveller->Time(), 0);
}

TEST(SplineParticles, FollowASplineByTheirAge) {
  auto object = SceneObject::Create("particles");
  const Ref<BezierSpline> spline = MakeSpline();
  spline->object->Transform()->SetPosition({0, 5, 0});
  auto system = object->Add<ParticleSystem>();
  auto along = object->Add<SplineParticles>();
  along->m_Spline = spline;
  // A particle's own position doesn't count, only its age, and one second of its velocity.
  system->Particles() = {
      {.position{9, 9, 9}, .startLifetime = 2, .remainingLifetime = 2},
      {.startLifetime = 2, .remainingLifetime = 1},
      {.velocity{0, 0, 1}, .startLifetime = 2, .remainingLifetime = 0},
  };
  along->AfterFrame();
  const Vector3 expected[] = {{0, 5, 0}, {1.5f, 5, 0}, {3, 5, 1}};
  for (int i = 0; i < 3; ++i) EXPECT_LT(Distance(system->Particles()[i].position, expected[i]), .001f) << i;
  along->m_InverseDirection = true;
  along->AfterFrame();
  EXPECT_NEAR(system->Particles()[0].position.x, 3, .001f);
}
