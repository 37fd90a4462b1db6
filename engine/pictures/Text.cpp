/*
 * Breaks a shaped text into lines for a given room, measures it, finds the font size that fits,
 * and places its glyphs. The constructor has TextReader fill the clusters and glyphs once; all
 * other methods are const and only multiply the stored fractions by a size. breakLines() does the
 * basic work, which measure() and fit() use directly, while layOut() goes through breakEvenly()
 * for the limit of lines and for balanced centred text.
 */
#include "engine/pictures/Text.h"

#include <hb.h>

#include "engine/pictures/TextReader.h"

namespace engine {
namespace {
constexpr float LEADING = 1.2f;  // distance of lines, as a multiple of the font size
constexpr float SLIP = 0.01f;    // a word may be this much wider than its line: sums of floats aren't exact
}  // namespace

Text::Text(std::string_view text, const Look& look) { TextReader(*this, look).read(text); }

float Text::sizeOf(const Cluster& cluster, const Room& room) const {
  const Style& style = m_Styles[cluster.style];
  // A size given by a tag in absolute numbers wins and doesn't follow the room, so fit() can't
  // shrink it. Otherwise <size=130%> in a room of size 32 gives 41.6.
  return style.size > 0 ? style.size : room.size * style.scale;
}

std::vector<Text::Span> Text::breakLines(const Room& room) const {
  std::vector<Span> lines;
  Span line{0, 0, 0, 0};
  float width = 0;                // with blanks at the end
  std::optional<Span> breakable;  // the line up to the last place at which it may be broken
  auto end = [&](Span ended) {
    // A line without clusters, as after a final newline, still needs a height.
    if (ended.size == 0) ended.size = room.size;
    lines.push_back(ended);
    line = {ended.end, ended.end, 0, 0};
    width = 0;
    breakable.reset();
  };
  for (size_t i = 0; i < m_Clusters.size(); i++) {
    const Cluster& cluster = m_Clusters[i];
    float size = sizeOf(cluster, room), advance = cluster.advance * size;
    // Blanks never cause a break, they may hang over the end. The last condition keeps at least
    // one cluster on each line, so the loop moves on even if a single letter is wider than the
    // room.
    if (room.width > 0 && !cluster.isBlank && width + advance > room.width + SLIP && i > line.first) {
      end(breakable ? *breakable : line);  // a word that is longer than a line is broken anywhere
      // Goes back to the first cluster of the new line, since those after the break were already
      // counted. With a width of 100, a word of 60, a blank of 10 and a word of 50, the first line
      // gets width 60 and the second word is measured again from its first letter.
      i = line.first - 1;
      continue;
    }
    width += advance;
    line.end = i + 1;
    line.size = std::max(line.size, size);
    // Set only at visible clusters, so blanks inside the line count and those at its end don't.
    if (!cluster.isBlank) line.width = width;
    if (cluster.endsLine) end(line);
    else if (cluster.mayBreakAfter) breakable = line;
  }
  bool endsWithNewLine = !m_Clusters.empty() && m_Clusters.back().endsLine;
  if (line.end > line.first || endsWithNewLine) end(line);
  return lines;
}

Text::Shaped Text::dots() const {
  constexpr char32_t DOTS = U'…';
  FontFile& file = m_Face->fileFor(DOTS);
  hb_codepoint_t glyph = 0;
  hb_font_get_nominal_glyph(file.shaper(), DOTS, &glyph);
  // The shaper counts in 65536ths of the font size; the division makes a fraction of it.
  return {&file, glyph, 0, 0, float(hb_font_get_glyph_h_advance(file.shaper(), glyph)) / 65536};
}

// Before the dots stands as much of the text as there is room for, also a part of a word.
void Text::endWithDots(Span& line, const Room& room) const {
  // Room for the dots is taken first, so the line has its dots even if no letter fits beside them.
  float width = dots().advance * room.size;
  line.hasDots = true;
  line.end = line.first;
  line.width = width;
  for (size_t i = line.first; i < m_Clusters.size() && !m_Clusters[i].endsLine; i++) {
    width += m_Clusters[i].advance * sizeOf(m_Clusters[i], room);
    if (width > room.width + SLIP) return;
    // The blank's width is counted, but the line grows only with the next visible cluster, so no
    // gap is left before the dots.
    if (m_Clusters[i].isBlank) continue;
    line.end = i + 1;
    line.width = width;
  }
}

// Centred lines look best when they are about equally long: they take the narrowest width that needs no further line.
std::vector<Text::Span> Text::breakEvenly(const Room& room) const {
  auto lines = breakLines(room);
  if (room.lines > 0 && lines.size() > room.lines) {
    lines.resize(room.lines);
    endWithDots(lines.back(), room);
    return lines;
  }
  if (room.side != TextSide::Center || room.width <= 0 || lines.size() < 2 || lines.size() > 4) return lines;
  Room narrower = room;
  float low = room.width / 2, high = room.width;
  // Halves the range until it is within a quarter of the font size: for width 400 and size 32,
  // from 200 down to 6.25 in five steps. `lines` always holds the best result so far, which
  // belongs to `high`.
  while (high - low > room.size / 4) {
    narrower.width = (low + high) / 2;
    auto tried = breakLines(narrower);
    bool isWhole = std::all_of(tried.begin(), tried.end(), [&](auto& line) {
      // A narrower width that cuts through a word is refused, even if the number of lines stays
      // the same.
      return m_Clusters[line.end - 1].mayBreakAfter || line.end == m_Clusters.size();
    });
    if (tried.size() == lines.size() && isWhole) {
      high = narrower.width;
      lines = std::move(tried);
    } else low = narrower.width;
  }
  return lines;
}

// The limit of lines isn't applied here, so fit() judges the whole text and not one shortened with
// dots.
Vector2 Text::measure(const Room& room) const {
  Vector2 size;
  for (const Span& line : breakLines(room)) {
    size.x = std::max(size.x, line.width);
    size.y += line.size * LEADING * room.leading;
  }
  return size;
}

float Text::fit(Room room, float smallest, Vector2 space) const {
  auto fits = [&](float size) {
    room.size = size;
    Vector2 taken = measure(room);
    if (taken.x > space.x + 0.5f || taken.y > space.y + 0.5f) return false;
    if (room.width <= 0) return true;
    float word = 0;  // the present word's width: a smaller size is tried before a word is broken
    for (const Cluster& cluster : m_Clusters) {
      // A blank at which the line may break ends the word and isn't part of it. An unbreakable
      // one, as in an amount, adds its width to the word.
      word = cluster.isBlank && cluster.mayBreakAfter ? 0 : word + cluster.advance * sizeOf(cluster, room);
      if (word > room.width + SLIP) return false;
      if (cluster.mayBreakAfter) word = 0;
    }
    return true;
  };
  float low = smallest, high = room.size;
  // The full size is tried first, which is the usual case for short texts.
  if (low >= high || fits(high)) return high;
  // Seven halvings narrow a range from 16 to 32 down to 0.125. `low` is never tested at the start,
  // so `smallest` comes back even if the text doesn't fit at that size.
  for (int i = 0; i < 7; i++) {
    float middle = (low + high) / 2;
    (fits(middle) ? low : high) = middle;
  }
  return low;
}

// The placed glyphs point to styles of this Text, so a layout must not outlive it. An empty Text
// has no face, but it has no lines either, so the face isn't touched.
Text::Layout Text::layOut(const Room& room) const {
  Layout layout;
  auto lines = breakEvenly(room);
  for (const Span& line : lines) layout.size.x = std::max(layout.size.x, line.width);
  float outer = room.width > 0 ? room.width : layout.size.x, y = 0;
  layout.glyphs.reserve(m_Glyphs.size());
  std::vector<const Cluster*> order;
  for (const Span& line : lines) {
    layout.isWhole &= !line.hasDots;
    float height = line.size * LEADING * room.leading;
    TextSide side = room.side;
    if (m_IsRightToLeft && side != TextSide::Center) side = side == TextSide::Left ? TextSide::Right : TextSide::Left;
    float x = side == TextSide::Left ? 0 : (outer - line.width) * (side == TextSide::Center ? 0.5f : 1);
    float ascent = m_Face->main().ascent(), descent = m_Face->main().descent();
    // Centres ascent and descent within the line's height. With size 32, an ascent of 0.9 and a
    // descent of 0.2, the height is 38.4 and the base lies 30.4 below the line's top.
    float base = y + (height + (ascent - descent) * line.size) / 2;
    layout.lines.push_back({-y, -y - height, x, x + line.width});

    order.clear();
    // Blanks at the end aren't part of line.width. In right-to-left text they would also come to
    // stand at the left and push the letters aside.
    size_t end = line.end;
    while (end > line.first && m_Clusters[end - 1].isBlank) end--;
    for (size_t i = line.first; i < end; i++) order.push_back(&m_Clusters[i]);
    if (m_IsRightToLeft || std::any_of(order.begin(), order.end(), [](auto* c) { return c->level > 0; })) {
      int highest = 0;
      for (const Cluster* cluster : order) highest = std::max<int>(highest, cluster->level);
      // For example, the levels 0 1 1 2 2 of a B C 1 2: level 2 gives a B C 2 1, then level 1
      // gives a 1 2 C B. The number reads from left to right again inside the reversed words.
      for (int level = highest; level > 0; level--)  // reverses each run of clusters of this level or a higher one
        for (auto from = order.begin(); from != order.end();) {
          from = std::find_if(from, order.end(), [&](auto* c) { return c->level >= level; });
          auto to = std::find_if(from, order.end(), [&](auto* c) { return c->level < level; });
          std::reverse(from, to);
          from = to;
        }
    }
    auto put = [&](const Shaped& glyph, const Cluster& cluster) {
      const float size = sizeOf(cluster, room);
      layout.glyphs.push_back({glyph.file ? glyph.file->glyph(glyph.number) : Glyph{},
                               glyph.file ? glyph.file->weight : 0,
                               glyph.sprite,
                               {x + glyph.x * size, -base + glyph.y * size},
                               size,
                               &m_Styles[cluster.style],
                               cluster.character,
                               int(layout.lines.size()) - 1});
      x += glyph.advance * size;
    };
    // The dots stand where reading ends, which is on the left here, so they are placed first. They
    // take the style of the first cluster left out.
    if (line.hasDots && m_IsRightToLeft) put(dots(), m_Clusters[line.end]);
    for (const Cluster* cluster : order) {
      const float start = x;
      for (uint32_t i = cluster->first; i < cluster->first + cluster->count; i++) put(m_Glyphs[i], *cluster);
      // Uses the cluster's own advance, which contains the spacing between characters that its
      // glyphs don't know of.
      x = start + cluster->advance * sizeOf(*cluster, room);
    }
    if (line.hasDots && !m_IsRightToLeft) put(dots(), m_Clusters[line.end]);
    y += height;
  }
  layout.size.y = y;
  return layout;
}

}  // namespace engine
