/*
 * Draws bands through lists of points. Beam and Trail each build a new list in show(), where a
 * point has a place in the world and a part from 0 to 1. The shared draw() joins neighbouring
 * points with four-cornered flats. Trail gathers its places in onLateFrame(), and show() only
 * reads them.
 */
#include "engine/effects/Ribbon.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(Ribbon)
COMPONENT(Beam)
COMPONENT(Trail)

void Ribbon::draw(Sight& sight, const Camera& camera, const std::vector<Point>& points) const {
  if (points.size() < 2) return;
  Vector3 eye = camera.object().position(), ahead = camera.object().rotation() * Vector3::forward();
  sight.flats.begin(dot(points.front().place - eye, ahead), m_IsOnGround);
  // Where the band bends, the parts before and after the bend share one edge, so that no gap opens.
  Vector3 lastLeft, lastRight;
  Color lastColor;
  for (size_t i = 0; i < points.size(); i++) {
    // The direction at a point runs from the point before it to the one after; at the ends, the
    // point itself stands in for the missing neighbour.
    Vector3 way = points[std::min(i + 1, points.size() - 1)].place - points[i > 0 ? i - 1 : 0].place;
    Vector3 side = normalized(cross(way, m_IsOnGround ? Vector3::up() : eye - points[i].place));
    float width = m_Width / 2 * (m_Widths.isEmpty() ? 1 : m_Widths.at(points[i].part));
    Vector3 left = points[i].place - side * width, right = points[i].place + side * width;
    Color color = m_Colors.at(points[i].part);
    if (i > 0) sight.flats.add({lastLeft, lastRight, right, left}, lastColor, color, {m_Shape, 0, 1, m_Glow});
    lastLeft = left;
    lastRight = right;
    lastColor = color;
  }
}

void Beam::show(Sight& sight, const Camera& camera) {
  std::vector<Point> points;
  // Three points get the parts 0, 0.5 and 1. The max keeps a single point from dividing by zero.
  for (size_t i = 0; i < m_Points.size(); i++)
    points.push_back({object().world().point(m_Points[i]), float(i) / float(std::max<size_t>(1, m_Points.size() - 1))});
  draw(sight, camera, points);
}

void Trail::onEnabled() {
  Ribbon::onEnabled();
  clear();
}

void Trail::onLateFrame() {
  Vector3 place = object().position();
  while (m_Time > 0 && !m_Places.empty() && Time::now() - m_Places.front().when > m_Time) m_Places.pop_front();
  if (m_IsEmitting && (m_Places.empty() || (place - m_Places.back().at).length() >= m_Step))
    m_Places.push_back({place, Time::now()});
}

// The band begins at the object itself.
void Trail::show(Sight& sight, const Camera& camera) {
  std::vector<Point> points;
  if (m_IsEmitting && !m_Places.empty()) points.push_back({object().position(), 0});
  // From the newest place to the oldest, so that the parts rise from the object to the tail.
  for (size_t i = m_Places.size(); i-- > 0;) {
    // With m_Time 0.4, a place 0.1 seconds old gets 0.25. Without a time the order counts: of four
    // places the newest gets 0.25 and the oldest 1.
    float part = m_Time > 0 ? float(Time::now() - m_Places[i].when) / m_Time : 1 - float(i) / float(m_Places.size());
    points.push_back({m_Places[i].at, clamp01(part)});
  }
  draw(sight, camera, points);
}

}  // namespace engine
