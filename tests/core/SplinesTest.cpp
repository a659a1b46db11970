/*
 * Checks a Bézier spline and the two things that follow it, travellers and particles. The spline
 * maps a range from 0 to 1 to points on its curves; a traveller derives its place in that range
 * from the time since its start, a particle from its age. The straight spline of 3 m makes
 * positions easy to predict: progress times 3 along x.
 */
#include "core/splines/SplineParticles.h"
#include "core/splines/SplineTraveller.h"
#include "engine/particles/ParticleSystem.h"
#include "tests/World.h"
using namespace engine;
using namespace Norv::Splines;

// ---- the spline

// A spline of one curve, which runs 3 m along x, with a control point at each metre. Every third point is a key point; the points
// beside it are its handles.
struct SplineTest : testing::Test {
  const Ref<BezierSpline> spline = world::Make<BezierSpline>();
};

TEST_F(SplineTest, CurvesHaveEqualPartsOfTheRange) {
  EXPECT_EQ(spline->GetLocalPoint(.5f), Vector3(1.5f, 0, 0));
  spline->AddCurve();
  constexpr int secondKeyPoint = 3;
  // With two curves each gets half of the range, so .5 is the key point where they meet.
  EXPECT_EQ(spline->GetLocalPoint(.5f), spline->GetControlPoint(secondKeyPoint));
}

TEST_F(SplineTest, StopsAtItsEnd) { EXPECT_EQ(spline->GetLocalPoint(2), Vector3(3, 0, 0)); }

TEST_F(SplineTest, MirroredHandlesStayInLine) {
  constexpr int handleBefore = 2, keyPoint = 3, handleAfter = 4;
  spline->AddCurve();
  spline->SetControlPointMode(keyPoint, BezierControlPointMode::Mirrored);
  spline->SetControlPoint(handleBefore, {2, 1, 0});
  // The handle before is at (-1, 1) from the key point (3, 0), so the one after goes to the
  // opposite side, (1, -1), which is (4, -1).
  EXPECT_EQ(spline->GetControlPoint(handleAfter), Vector3(4, -1, 0));
  spline->SetControlPoint(keyPoint, {3, 5, 0});
  EXPECT_EQ(spline->GetControlPoint(handleBefore), Vector3(2, 6, 0)) << "a handle moves with its key point";
}

TEST_F(SplineTest, LoopEndsWhereItBegins) {
  // Two curves share the key point between them, which makes 7 control points with indices from 0
  // to 6.
  constexpr int first = 0, last = 6;
  spline->AddCurve();
  spline->SetLoop(true);
  EXPECT_EQ(spline->GetControlPoint(last), spline->GetControlPoint(first));
  spline->SetControlPoint(last, {1, 2, 3});
  // The ends are tied in both directions: setting the last point moves the first one, too.
  EXPECT_EQ(spline->GetControlPoint(first), Vector3(1, 2, 3));
}

TEST_F(SplineTest, CanBeRebuiltAfterItsLastCurveIsRemoved) {
  spline->RemoveCurve(0);
  // Without a curve there is no position to return, yet the loop and the first point can still be
  // set before a curve is added.
  EXPECT_THROW(spline->GetPoint(0), std::out_of_range);
  spline->SetLoop(true);
  spline->SetControlPoint(0, {5, 0, 0});
  spline->AddCurve();
  EXPECT_EQ(spline->CurveCount(), 1);
  EXPECT_EQ(spline->GetLocalPoint(1), Vector3(5, 0, 0)) << "the end of a loop is its first point";
}

// ---- objects that travel along it

TEST_F(SplineTest, TravellersStopRestartOrReturnAtTheEnd) {
  Clock::maxDelta = 1;  // s; frames of half a second aren't shortened
  struct Case {
    SplineTravelMode mode;
    std::vector<float> progress;  // after each half second
  };
  // Half a second of a 2 s journey is a step of .25. Loop shows 0 where the others show 1, since
  // its end is also its start, and PingPong turns round at 1 and again at 0.
  const Case cases[] = {
      {SplineTravelMode::Once, {.25f, .5f, .75f, 1, 1}},
      {SplineTravelMode::Loop, {.25f, .5f, .75f, 0, .25f}},
      {SplineTravelMode::PingPong, {.25f, .5f, .75f, 1, .75f, .5f, .25f, 0, .25f}},
  };
  for (const Case& c : cases) {
    const Ref<SplineTraveller> traveller = world::Make<SplineTraveller>();
    traveller->SetSpline(spline);
    traveller->SetDuration(2);
    traveller->SetTravelMode(c.mode);
    for (float progress : c.progress) {
      world::Frames(1, /*elapsed=*/.5);
      // Quarters are exact in binary, so progress can be compared without a tolerance; the
      // position computed from it can't.
      EXPECT_EQ(traveller->Progress(), progress) << EnumNames<SplineTravelMode>::Of(c.mode);
      EXPECT_NEAR(traveller->object->Transform()->Position().x, progress * 3, 1e-5f);
    }
  }
}

TEST(SplineTraveller, RestartsWhenItIsEnabledAgain) {
  const Ref<SplineTraveller> traveller = world::Make<SplineTraveller>();
  traveller->SetDuration(2);
  traveller->SetTime(5);
  EXPECT_EQ(traveller->Time(), 2) << "a journey can't be longer than its duration";
  traveller->object->SetActive(false);
  traveller->object->SetActive(true);
  EXPECT_EQ(traveller->Time(), 0);
}

// ---- particles that follow it

struct SplineParticlesTest : SplineTest {
  const Ref<ParticleSystem> system = world::Make<ParticleSystem>();
  const Ref<SplineParticles> follower = system->object->Add<SplineParticles>();
  SplineParticlesTest() {
    // The spline is lifted by 5 m, so the results also show that its own transform is applied to
    // the particles.
    spline->object->Transform()->SetPosition({0, 5, 0});
    follower->m_Spline = spline;
  }

  // Returns where a particle of this age is put. age: from 0, at its birth, to 1
  Vector3 PositionAtAge(float age, Vector3 velocity = Vector3Zero) {
    constexpr float lifetime = 2;        // s
    const Vector3 ownPosition(9, 9, 9);  // has no effect
    // The age is expressed by the time left: at .5, 1 s of the 2 s remains.
    const Particle particle{
        .position = ownPosition,
        .velocity = velocity,
        .startLifetime = lifetime,
        .remainingLifetime = lifetime * (1 - age),
    };
    system->Particles().assign(1, particle);
    // Called directly instead of running a frame, so that no time passes and the particle keeps
    // the age it was given.
    follower->AfterFrame();
    return system->Particles()[0].position;
  }
};

TEST_F(SplineParticlesTest, AgeDeterminesThePosition) {
  EXPECT_LT(Distance(PositionAtAge(0), {0, 5, 0}), .001f);
  EXPECT_LT(Distance(PositionAtAge(.5f), {1.5f, 5, 0}), .001f);
  EXPECT_LT(Distance(PositionAtAge(1), {3, 5, 0}), .001f);
}

TEST_F(SplineParticlesTest, VelocityKeepsThemApart) {
  const Vector3 velocity(0, 0, 1);
  // At the end of its life the particle is at (3, 5, 0) plus (0, 0, 1). The offset is that of 1 s,
  // although the particle has lived for 2 s.
  EXPECT_LT(Distance(PositionAtAge(1, velocity), {3, 5, 1}), .001f) << "they should be off the path by 1 s of their velocity";
}

TEST_F(SplineParticlesTest, CanMoveBackwards) {
  follower->m_InverseDirection = true;
  // A newborn particle starts at the far end, where it would otherwise finish.
  EXPECT_LT(Distance(PositionAtAge(0), {3, 5, 0}), .001f);
}
