/*
 * Evaluates curves and colour gradients over time, and reads both from parsed values. Each finds
 * the last point that isn't after the given time, then blends towards the next one: curves with
 * cubic Hermite pieces, gradients with mix(). Outside their range both hold the first or last
 * value. The read functions refuse points whose times go backwards, which the binary search relies
 * on.
 */
#include "engine/core/Curve.h"

#include <stdexcept>

namespace engine {
namespace {
// The last element whose time isn't after `time`; the first element if all are after it.
template <class T, class TimeOf> size_t before(const std::vector<T>& sorted, float time, TimeOf timeOf) {
  auto after = std::upper_bound(sorted.begin(), sorted.end(), time, [&](float t, const T& e) { return t < timeOf(e); });
  return after == sorted.begin() ? 0 : size_t(after - sorted.begin()) - 1;
}
}  // namespace

Curve::Curve(std::vector<Vector2> points) : m_Points(std::move(points)), m_Slopes(m_Points.size()) {
  auto slope = [this](size_t i, size_t j) {
    float dx = m_Points[j].x - m_Points[i].x;
    // Points at the same time get a slope of 0 instead of a division by zero.
    return dx > 0 ? (m_Points[j].y - m_Points[i].y) / dx : 0;
  };
  // The slope at a point is that between its neighbours; the ends use their only neighbour. For
  // 0,0 1,1 2,0 this gives 1, 0, -1. A single point keeps slope 0.
  for (size_t i = 0, last = m_Points.size() - 1; i < m_Points.size() && last > 0; i++)
    m_Slopes[i] = slope(i == 0 ? 0 : i - 1, i == last ? last : i + 1);
}

float Curve::at(float time) const {
  if (m_Points.empty()) return 0;
  size_t i = before(m_Points, time, [](Vector2 p) { return p.x; });
  if (i + 1 >= m_Points.size() || time <= m_Points[i].x) return m_Points[i].y;
  // The width is above zero, as the next point lies after `time`. For 0,0 1,1 at 0.5 both slopes
  // are 1, and the sum is 0 + 0.125 + 0.5 - 0.125 = 0.5.
  float width = m_Points[i + 1].x - m_Points[i].x, t = (time - m_Points[i].x) / width, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * m_Points[i].y + (t3 - 2 * t2 + t) * width * m_Slopes[i] +
         (3 * t2 - 2 * t3) * m_Points[i + 1].y + (t3 - t2) * width * m_Slopes[i + 1];
}

void read(const Value& from, Curve& to) {
  if (from.kind != Value::Kind::List) expected("a curve such as [0,0 1,1]", from);
  std::vector<Vector2> points(from.items.size());
  for (size_t i = 0; i < points.size(); i++) {
    read(from.items[i], points[i]);
    if (i > 0 && points[i].x < points[i - 1].x) throw std::runtime_error("needs its points in the order of time");
  }
  to = Curve(std::move(points));
}

Gradient::Gradient(std::vector<Stop> stops) : m_Stops(std::move(stops)) {
  // at() reads a stop without checking for an empty list, so there must be at least one.
  if (m_Stops.empty()) m_Stops.push_back({0, {}});
}

Color Gradient::at(float time) const {
  size_t i = before(m_Stops, time, [](const Stop& stop) { return stop.time; });
  if (i + 1 >= m_Stops.size() || time <= m_Stops[i].time) return m_Stops[i].color;
  return mix(m_Stops[i].color, m_Stops[i + 1].color,
             (time - m_Stops[i].time) / (m_Stops[i + 1].time - m_Stops[i].time));
}

void read(const Value& from, Gradient& to) {
  std::vector<Gradient::Stop> stops;
  for (const Value& item : from.kind == Value::Kind::List ? from.items : std::vector{from}) {
    // Without an '@' the whole text is the colour and the time stays 0, so such a stop can't
    // follow one with a later time.
    size_t at = item.text.find('@');
    Gradient::Stop stop{0, {}};
    read(Value{Value::Kind::Word, item.text.substr(0, at), {}, {}}, stop.color);
    if (at != item.text.npos) read(Value{Value::Kind::Word, item.text.substr(at + 1), {}, {}}, stop.time);
    if (!stops.empty() && stop.time < stops.back().time)
      throw std::runtime_error("needs its colours in the order of time");
    stops.push_back(stop);
  }
  to = Gradient(std::move(stops));
}

}  // namespace engine
