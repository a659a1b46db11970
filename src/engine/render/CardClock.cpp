/*
 * Measures drawing time with a ring of four timer queries, so that a result is read about four
 * rounds after it was asked for. Without timer support the names stay 0, and Begin returns 0.
 */
#include "engine/render/CardClock.h"
#include <epoxy/gl.h>
#include <utility>

namespace engine {

void CardClock::Open() {
  *this = CardClock();
  int bits = 0;
  if (epoxy_gl_version() >= 33) glGetQueryiv(GL_TIME_ELAPSED, GL_QUERY_COUNTER_BITS, &bits);
  for (Query& query : queries)
    if (bits) glGenQueries(1, &query.name);
}

float CardClock::Begin() {
  Query& query = queries[next];
  GLuint isThere = true, nanoseconds = 0;
  if (query.isAsked) glGetQueryObjectuiv(query.name, GL_QUERY_RESULT_AVAILABLE, &isThere);
  if (query.isAsked && isThere) glGetQueryObjectuiv(query.name, GL_QUERY_RESULT, &nanoseconds);
  // If the oldest result isn't ready, this round goes unmeasured and next stays put.
  isRunning = query.name && isThere;
  if (isRunning) glBeginQuery(GL_TIME_ELAPSED, query.name);
  query.isAsked |= isRunning;
  return float(nanoseconds) * 1e-6f;
}

void CardClock::End() {
  if (!std::exchange(isRunning, false)) return;
  glEndQuery(GL_TIME_ELAPSED);
  next = (next + 1) % queries.size();
}

}  // namespace engine
