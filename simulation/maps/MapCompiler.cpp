/*
 * Compiles a map's text in one pass over its lines. A line changes how later lines are repeated,
 * defines a piece, or is checked and then placed once per copy. Placing writes spawn points,
 * buildings and the like straight into the map's data, while colliders, heights, terraces and
 * places to reach gather in a draft that finishMap() turns into the rest. The order of lines
 * matters: a repeat, a piece, a platform and the area affect what follows them, not what came
 * before. A mistake is collected with its line's number and doesn't end the pass.
 */
#include "simulation/maps/MapCompiler.h"

#include <map>

#include "simulation/field/Layers.h"
#include "simulation/field/LimitedCollider.h"
#include "simulation/maps/MapDraft.h"

namespace {
// The steepest ramp rises by this part of its length. At the top of a steeper one, the platform's wall would stop
// walkers.
constexpr Fixed STEEPEST = 0.39_fp;
// Pieces with at least this half size, on both sides, make a hole in the map: nothing appears there, and the safe
// zone's centre stays out.
constexpr Fixed BLOCKS_FROM = 2.5_fp;
// Navigation regions have numbers: `region` lines of a map use 0 to 7, and each barrel gets its own from 8 on.
constexpr int FIRST_BARREL_REGION = 8;
// A question mark follows what a line may leave out. All pieces share this list, so a hedge gets
// past this check with `left`, and placeHouse() has to refuse it. The list also appears word for
// word in the mistake about an unknown name.
constexpr std::string_view PIECE_TAKES = "at size? radius? high? turned? left? right? front? back? wide?";

// Multiplying before dividing keeps digits that a rounded PI / 180 would lose in fixed point.
constexpr Fixed radians(Fixed degrees) { return degrees * fixed::PI / 180; }

// A piece that maps place by its name, such as a container.
struct Piece {
  // A placed line's own radius or size replaces this one.
  Shape2D shape;
  // Counted from the platform below the piece, not from the ground. It is MapDraft::SKY if the
  // definition gives no height.
  Fixed high;
  uint8_t layer = Layers::WALL;
  bool hides = false;     // whoever stands in it
  bool dashable = false;  // characters dash through it
  bool hasTop = false;    // one can stand on it
  bool isPaint = false;   // it only colours the ground
};

// Holds the state of one compilation. Call read() for each text and finish() once at the end,
// because finish() moves the draft away.
class Compiler {
 public:
  // The map's data must exist before this, as m_Map refers to it. The name and the result are kept
  // as references too, so both must outlive the compiler.
  Compiler(const std::string& name, CompiledMap& result) : m_Name(name), m_Result(result), m_Map(*result.data) {}

  // Pieces and the repeat setting survive from one text to the next; only the mistakes start
  // afresh, so that each is reported under the file it came from.
  void read(const std::string& file, std::string_view text) {
    m_Mistakes.clear();
    for (const MapLine& line : readMapText(text, m_Mistakes)) {
      // These two are handled apart because they place nothing: they are neither copied nor
      // checked against a list of what they take.
      if (line.word == "repeat") setRepeat(line);
      else if (line.word == "piece") addPiece(line);
      else placeAll(line);
    }
    report(file);
  }

  // Takes the mistakes that show only once everything is placed, such as a platform that no way
  // leads to. They carry line numbers of the map's text, so `file` must be its name.
  void finish(const std::string& file) {
    m_Mistakes = finishMap(std::move(m_Draft), m_Name, m_Result);
    report(file);
  }

 private:
  struct Word {
    // `takes` is the list that checkMapLine() compares a line with before `place` runs, so the
    // place methods may rely on required values being there.
    std::string_view name, takes;
    void (Compiler::*place)(const MapLine&);
  };
  static const std::vector<Word> WORDS;

  void report(const std::string& file) {
    for (const MapMistake& mistake : m_Mistakes) {
      std::string told = file + ":" + std::to_string(mistake.line) + ": " + mistake.text;
      if (std::ranges::find(m_Result.mistakes, told) == m_Result.mistakes.end())
        m_Result.mistakes.push_back(told);  // reported once, even if the line makes several copies
    }
  }
  void mistake(const MapLine& line, std::string text) { m_Mistakes.push_back({line.number, std::move(text)}); }

  // --- The same thing at several places

  void setRepeat(const MapLine& line) {
    // `halves` and `mirrored` both make two copies and differ in m_Mirrored alone. The setting
    // holds until the next repeat line.
    m_Copies = line.has("quarters") ? 4 : line.has("once") ? 1 : 2;
    m_Mirrored = line.has("mirrored");
    if (line.names.size() != 1 || !(m_Mirrored || line.has("halves") || line.has("quarters") || line.has("once")))
      mistake(line, "repeat takes one of: halves quarters mirrored once");
  }

  // Applies the symmetry `copy` times, so copy 0 stays where the line says. With quarters, 10,5
  // turned 30 becomes -5,10 turned 120, then -10,-5 turned 210, then 5,-10 turned 300.
  MapLine copyOf(const MapLine& line, int copy) const {
    MapLine result = line;
    Vec2 at = line.at();
    Fixed turned = line.value("turned");
    for (int i = 0; i < copy; i++) {
      if (m_Mirrored) {
        at.x = -at.x;
        // A mirror that swaps left and right turns a direction of 30 degrees into one of 150. An
        // unturned ramp, which rises to the right, gets 180 and rises to the left.
        turned = 180 - turned;
      } else if (m_Copies == 4) {
        at = {-at.y, at.x};
        turned += 90;
      } else {
        at = -at;
        turned += 180;
      }
    }
    while (turned >= 360) turned -= 360;
    while (turned < 0) turned += 360;
    // A line such as `area` names no place, and its copy shouldn't get one either.
    if (line.has("x")) {
      result.set("x", at.x);
      result.set("y", at.y);
    }
    // The copy of an unturned line may need an angle that the line itself doesn't mention, such as
    // the 180 of a mirrored ramp.
    if (turned != 0 || line.has("turned")) result.set("turned", turned);
    return result;
  }

  void placeAll(const MapLine& line) {
    // Words are preferred to pieces, so a piece that is named like a word can't be placed.
    auto word = std::find_if(WORDS.begin(), WORDS.end(), [&](const Word& w) { return w.name == line.word; });
    auto piece = m_Pieces.find(line.word);
    bool isWord = word != WORDS.end();
    if (!isWord && piece == m_Pieces.end())
      return mistake(line, "there is neither a word nor a piece '" + line.word + "'");
    // One check is enough for all copies, since they differ only in place and angle.
    if (!checkMapLine(line, isWord ? word->takes : PIECE_TAKES, m_Mistakes)) return;
    for (m_Copy = 0; m_Copy < m_Copies; m_Copy++) {
      MapLine copy = copyOf(line, m_Copy);
      // Only the middle has to lie inside, so a long wall may reach over the edge. The size is
      // zero until an `area` line sets it, and lines before that aren't tested.
      if (m_Draft.size != Vec2() &&
          (fixed::abs(copy.at().x) > m_Draft.size.x || fixed::abs(copy.at().y) > m_Draft.size.y))
        return mistake(line, line.word + " lies outside the map's area");
      if (isWord) (this->*word->place)(copy);
      else placePiece(copy, piece->second);
    }
  }

  // --- What blocks the way

  void addPiece(const MapLine& line) {
    if (line.names.empty() || !(line.has("width") || line.has("radius")))
      return mistake(line, "a piece needs a name and a size or a radius");
    Piece piece{shapeOf(line, {}), line.value("high", MapDraft::SKY)};
    // The first name is the piece's own, the others are its kinds. Kinds can be combined; if
    // several set a layer, the last one wins.
    for (size_t i = 1; i < line.names.size(); i++) {
      const std::string& kind = line.names[i];
      if (kind == "low") piece.layer = Layers::LOW_WALL;
      else if (kind == "screen") piece.layer = Layers::DEFAULT;
      else if (kind == "hides") {
        piece.hides = true;
        piece.layer = Layers::DEFAULT;
      } else if (kind == "dashable") {
        piece.dashable = true;
        piece.layer = Layers::LOW_WALL;
      } else if (kind == "top") piece.hasTop = true;
      else if (kind == "paint") piece.isPaint = true;
      else mistake(line, "a piece is low, screen, hides, dashable, top or paint, not '" + kind + "'");
    }
    // A later definition replaces an earlier one of the same name. As pieces.txt is read first, a
    // map can redefine a shared piece for itself.
    m_Pieces[line.names.front()] = piece;
    // The colour is the raw bits of the fixed-point value, not the number that it stands for.
    if (line.has("colour")) m_Map.colours[line.names.front()] = uint32_t(line.value("colour").raw);
  }

  // A radius wins over a size. addPiece() can pass an empty shape as `otherwise` because it has
  // already made sure that the line has one of the two.
  static Shape2D shapeOf(const MapLine& line, const Shape2D& otherwise) {
    if (line.has("radius")) return Shape2D::circle(line.value("radius"));
    return line.has("width") ? Shape2D::box(line.halfSize()) : otherwise;
  }

  // Paint, doors and a top are dealt with in this order, and each ends the method. What is left
  // becomes one collider that stands on the platform below its middle.
  void placePiece(const MapLine& line, const Piece& piece) {
    Shape2D shape = shapeOf(line, piece.shape);
    Fixed rotation = radians(line.value("turned")), from = platformAt(line.at()),
          high = from + line.value("high", piece.high);
    if (piece.isPaint) return m_Map.ground.push_back({line.word, shape, line.at(), rotation});
    if (std::ranges::any_of(SIDES, [&](const Side& side) { return line.has(side.name); }))
      return placeHouse(line, piece, shape, rotation, {from, high});
    // `high` already includes the platform's height, which suits addBlock(): its blocks are filled
    // from the ground up.
    if (piece.hasTop) return addBlock(line, shape, high, false);
    StaticCollider collider{.shape = shape,
                            .position = line.at(),
                            .rotation = rotation,
                            .layer = piece.layer,
                            .isTrigger = piece.hides,
                            .heights = {from, high},
                            .name = line.word};
    if (piece.hides) collider.text = "HideArea";
    if (piece.dashable) collider.asset = special<SwipeIgnoreCollider>("Maps/dashable").Id;
    m_Draft.colliders.push_back(std::move(collider));
    // Walkers can enter a hiding place, so it is neither an obstacle for navigation nor a hole in
    // the map.
    if (piece.hides) return;
    m_Draft.obstacles.push_back({shape, line.at(), rotation});
    // The extents are half sizes: a container of 6x2.4 has 3 and 1.2 and makes no hole, while a
    // piece of 12x5 has 6 and 2.5 and makes one.
    if (fixed::min(shape.extents.x, shape.extents.y) < BLOCKS_FROM) return;
    const Fixed share = shape.kind == Shape2D::CIRCLE ? 0.7_fp : 1;  // of a circle, the square inside it
    m_Map.offMapAreas.push_back({line.at(), rotation, shape.extents * share});
  }

  // A building with doors is hollow. It has a wall on each of these sides.
  struct Side {
    std::string_view name;
    Vec2 outward;
  };
  static constexpr Side SIDES[] = {{"left", {-1, 0}}, {"right", {1, 0}}, {"front", {0, -1}}, {"back", {0, 1}}};

  // Puts four thin walls along the edges of the shape and leaves a gap for each door. Only the
  // walls become obstacles, not the whole box, so that ways can lead inside. The number after a
  // side's name is the door's distance from the middle of that side.
  void placeHouse(const MapLine& line, const Piece& piece, const Shape2D& shape, Fixed rotation, Band heights) {
    constexpr Fixed THICK = 0.5_fp;       // if thinner, whoever dashes into a wall comes out behind it
    constexpr Fixed ABOVE_ALL_JUMPS = 7;  // the walls' least height: nobody gets in from above
    constexpr Fixed SHORTEST = 0.1_fp;    // the least that is left of a wall beside a door
    if (shape.kind != Shape2D::BOX || piece.layer != Layers::WALL || piece.hasTop)
      return mistake(line, "only buildings with corners have doors");
    // Made before the walls are raised, so that the building keeps the height from the text: with
    // 4, the building is 4 high and its walls reach up 7.
    Building house{line.word, {line.at(), rotation, shape.extents, heights.bottom}, heights.top - heights.bottom, {}};
    heights.top = fixed::max(heights.top, heights.bottom + ABOVE_ALL_JUMPS);
    // `middle` is in the house's own coordinates, before its rotation; `half` is the wall's half
    // size.
    auto addWall = [&](Vec2 middle, Vec2 half) {
      Vec2 at = line.at() + rotate(middle, rotation);
      m_Draft.colliders.push_back({.shape = Shape2D::box(half),
                                   .position = at,
                                   .rotation = rotation,
                                   .layer = Layers::WALL,
                                   .heights = heights,
                                   .name = line.word,
                                   .text = "Building"});
      m_Draft.obstacles.push_back({Shape2D::box(half), at, rotation});
    };
    // The second copy of a house should be a mirror image, but copyOf() only turns it, which swaps its front and back.
    // Negating y below swaps them back.
    const bool isMirrored = m_Mirrored && m_Copy == 1;
    for (const Side& side : SIDES) {
      const bool isAside = side.outward.x != 0;
      const Vec2 outward = isMirrored ? Vec2{side.outward.x, -side.outward.y} : side.outward;
      const Vec2 along = isAside ? Vec2::up() : Vec2::right();
      // Left and right walls run the full depth, and front and back fit between them, so that
      // corners aren't filled twice. In a house of 12x8, a side has a room of 3.5 and an end of 4,
      // the front 5.5 for both. Doors must stay within the room and so never cut into a corner.
      const Fixed room = (isAside ? shape.extents.y : shape.extents.x) - THICK, end = isAside ? room + THICK : room;
      const Vec2 face{outward.x * shape.extents.x, outward.y * shape.extents.y};
      auto addStretch = [&](Fixed from, Fixed to) {
        if (to - from < SHORTEST) return;
        const Fixed half = (to - from) / 2;
        // The wall is moved inwards by half its thickness, which puts its outer face on the edge
        // of the shape.
        addWall(face - outward * (THICK / 2) + along * (from + half),
                isAside ? Vec2{THICK / 2, half} : Vec2{half, THICK / 2});
      };
      if (!line.has(side.name)) {
        addStretch(-end, end);
        continue;
      }
      // Doors at the left and right are shifted along y, which a mirrored copy has to negate.
      // Those at the front and back are shifted along x, where the turned copy is right already.
      const Fixed at = isMirrored && isAside ? -line.value(side.name) : line.value(side.name),
                  wide = line.value("wide", 3);
      if (fixed::abs(at) + wide / 2 > room)
        return mistake(line, "the door " + std::string(side.name) + " doesn't fit into its wall");
      // In a house of 12x8, `left 1` with the usual width of 3 opens the wall from -0.5 to 2.5, so
      // stretches from -4 to -0.5 and from 2.5 to 4 remain.
      addStretch(-end, at - wide / 2);
      addStretch(at + wide / 2, end);
      house.doors.push_back({line.at() + rotate(face + along * at, rotation), rotate(outward, rotation), wide});
    }
    m_Map.ground.push_back({"floor", shape, line.at(), rotation});
    // The mat in a door: x is how much narrower than the door it is on each side, y is half its depth.
    constexpr Vec2 MAT{0.1_fp, 0.8_fp};
    // A door 3 wide gets a mat 2.8 wide. Its middle lies 0.8 outside, so its inner edge touches
    // the house's face.
    for (const Building::Door& door : house.doors)
      m_Map.ground.push_back({"mat", Shape2D::box({door.width / 2 - MAT.x, MAT.y}), door.place + door.outward * MAT.y,
                              signedAngle(Vec2::up(), door.outward)});
    m_Map.buildings.push_back(std::move(house));
  }

  // Height of the platform at `position`, or 0. Only platforms from earlier lines of the map's text count.
  Fixed platformAt(Vec2 position) const {
    // Ramps, decks and blocks don't count, so a piece below a bridge stands on the ground. Where
    // platforms overlap, the highest decides.
    Fixed height = 0;
    for (const Terrace& terrace : m_Draft.terraces)
      if (terrace.kind == Terrace::GROUND && !terrace.isRamp() && terrace.holds(position))
        height = fixed::max(height, terrace.high);
    return height;
  }

  // A solid block. One can stand on its top, but walkers go round it, unless it is `walkable` or a ramp leads up.
  void addBlock(const MapLine& line, const Shape2D& box, Fixed high, bool walkable) {
    // The wall ends one step below the top, so that it doesn't stop somebody who arrives over a
    // ramp. A block no higher than a step gets no wall, and one simply steps onto it.
    Fixed rotation = radians(line.value("turned")), wall = high - STEP_UP;
    if (wall > 0)
      m_Draft.colliders.push_back({.shape = box,
                                   .position = line.at(),
                                   .rotation = rotation,
                                   .layer = Layers::WALL,
                                   .heights = {0, wall},
                                   .name = line.word});
    m_Draft.heights.push_back({.box = box,
                               .center = line.at(),
                               .rotation = rotation,
                               .fromHeight = fixed::max(wall, 0),
                               .sideHeigh = high,
                               .middleHeigh = high});
    m_Draft.terraces.push_back(
        {box, line.at(), rotation, high, high, walkable ? Terrace::GROUND : Terrace::BLOCK, line.number});
  }

  // A platform is also noted as a place to reach, since one without a way up is a mistake.
  void placePlatform(const MapLine& line) {
    addBlock(line, Shape2D::box(line.halfSize()), line.value("high"), true);
    m_Draft.mustReach.push_back(
        {line.number, line.at(), "the platform", fixed::min(line.halfSize().x, line.halfSize().y)});
  }

  // A ramp rises to its right. Walls fill the space below its slope. They are lower than the slope, so that they don't
  // stop whoever walks up, and wider than the ramp, so that they keep whoever walks beside the ramp off the slope.
  void placeRamp(const MapLine& line) {
    Shape2D box = Shape2D::box(line.halfSize());
    Fixed rotation = radians(line.value("turned")), low = line.value("from"), high = line.value("high"),
          rise = high - low, length = box.extents.x * 2;
    // A ramp 6 long may rise 2.34, so a height of 2 is fine; one 2 long may rise only 0.78.
    if (rise <= 0 || rise > length * STEEPEST) return mistake(line, "a ramp rises, by less than 0.4 of its length");
    // In a ramp's height area, `sideHeigh` is the height at the right end and `middleHeigh` that
    // at the left. Flat tops set both to the same value.
    m_Draft.heights.push_back({.box = box,
                               .center = line.at(),
                               .rotation = rotation,
                               .fromHeight = fixed::max(low - STEP_UP, 0),
                               .sideHeigh = high,
                               .middleHeigh = low});
    Terrace ramp{box, line.at(), rotation, low, high, Terrace::GROUND, line.number};
    m_Draft.terraces.push_back(ramp);
    // Stacks boxes that all end at the ramp's upper end. Each covers the part where the slope is
    // at least one step above the box's top, so higher boxes are shorter. If a step were 0.5, a
    // ramp 6 long that rises 2 would get tops at 0.5 and 1, covering its upper 3 and 1.5 units.
    for (Fixed wall = STEP_UP; wall + STEP_UP < rise; wall += STEP_UP) {
      Fixed covered = length - length * (wall + STEP_UP) / rise;
      m_Draft.colliders.push_back({.shape = Shape2D::box({covered / 2, box.extents.y + 0.1_fp}),
                                   .position = ramp.topEnd() - ramp.right() * (covered / 2),
                                   .rotation = rotation,
                                   .layer = Layers::WALL,
                                   .heights = {wall - STEP_UP + low, wall + low},
                                   .name = "ramp"});
    }
  }

  // A floor with room below it. Its ends, left and right, are where ramps come up.
  void placeDeck(const MapLine& line) {
    Shape2D box = Shape2D::box(line.halfSize());
    Fixed high = line.value("high"), rotation = radians(line.value("turned"));
    // A deck gets no collider, so that one can pass below. Its height counts only from a step
    // beneath the floor, which keeps those on the ground from being lifted onto it.
    m_Draft.heights.push_back({.box = box,
                               .center = line.at(),
                               .rotation = rotation,
                               .fromHeight = high - STEP_UP,
                               .sideHeigh = high,
                               .middleHeigh = high});
    m_Draft.terraces.push_back({box, line.at(), rotation, high, high, Terrace::DECK, line.number});
  }

  // Finds the asset by its path or makes it, so that all lines which need it share one. The type
  // isn't compared: a path must be used with the same A each time. The reference stays good while
  // `parts` grows, because the list holds pointers.
  template <class A> Asset& special(const std::string& path) {
    for (auto& part : m_Result.parts)
      if (part->path == path) return *part;
    auto asset = std::make_unique<A>();
    asset->path = path;
    asset->Id = Assets::refOf(path);
    return *m_Result.parts.emplace_back(std::move(asset));
  }

  // --- Places

  Spawnpoint spawnpoint(const MapLine& line) const {
    // Without a size, the area reaches 1 unit from its middle to each side.
    return {line.at(), radians(line.value("turned")), line.halfSize({1, 1}), 0, line.value("mode").floor()};
  }
  void add(std::vector<Spawnpoint>& points, const MapLine& line) {
    points.push_back(spawnpoint(line));
    m_Draft.mustReach.push_back({line.number, line.at(), "the middle of " + line.word});
    // Only blocks from earlier lines are known here, so a block has to come before what is placed
    // on it.
    const auto isBelow = [&](const Terrace& block) { return block.kind == Terrace::BLOCK && block.holds(line.at()); };
    if (std::ranges::any_of(m_Draft.terraces, isBelow))
      m_Draft.mustReach.back().around = 2.5_fp;  // a block may have no ramp, so a path that ends beside it is enough
  }
  void placeArea(const MapLine& line) {
    m_Draft.size = line.halfSize();
    // The top is the edge with the smaller y.
    m_Map.mapAreaDefinition = {.leftTop = {-m_Draft.size.x, -m_Draft.size.y},
                               .leftBottom = {-m_Draft.size.x, m_Draft.size.y},
                               .rightTop = {m_Draft.size.x, -m_Draft.size.y},
                               .rightBottom = m_Draft.size};
    // Twice the half diagonal: an area of 40x30 has halves of 20 and 15, so it measures 50 from
    // corner to corner.
    if (m_Draft.size.length() * 2 > 180)
      mistake(line, "the area is larger than searches for the nearest thing reach: 180 from corner to corner");
  }
  void placeTeam(const MapLine& line) { add(m_Map.playerSpawnAreasByTeam, line); }
  void addItems(std::vector<Spawnpoint>& points, const MapLine& line) {
    add(points, line);
    // Items are noted once more, because their whole area is tested for room beside walls, not
    // just the middle.
    m_Draft.itemPlaces.push_back({line.number, points.back()});
  }
  void placeWeapons(const MapLine& line) { addItems(m_Map.weaponSpawnPoints, line); }
  void placeBonus(const MapLine& line) { addItems(m_Map.bonusSpawnPoints, line); }
  void placeZombies(const MapLine& line) { add(m_Map.zombieSpawnPoints, line); }
  void placeCrate(const MapLine& line) {
    add(m_Map.smallCratePositions, line);
    m_Draft.onGround.push_back({line.number, line.at(), "a small crate"});
  }
  void placeHole(const MapLine& line) { m_Map.offMapAreas.push_back(spawnpoint(line)); }
  void placePad(const MapLine& line) {
    m_Map.jumpPads.push_back({line.at(), line.value("radius", 1)});
    m_Draft.mustReach.push_back({line.number, line.at(), "the jump pad"});
  }
  void placeDominance(const MapLine& line) {
    m_Map.dominancePlaces.push_back({line.at(), line.value("radius")});
    m_Draft.mustReach.push_back({line.number, line.at(), "the place"});
  }
  void placeLadder(const MapLine& line) {
    Fixed half = line.value("wide", 1) / 2;
    // One spot every half unit across the width: a ladder 1 wide gets three, at -0.5, 0 and 0.5.
    for (Fixed aside = -half; aside <= half; aside += 0.5_fp)
      m_Map.teleportHAreas.push_back(
          {line.at() + rotate({0, aside}, radians(line.value("turned"))), line.value("high"), line.value("from")});
  }
  void placeBarrel(const MapLine& line) {
    // The number comes from the count before this barrel is added. The barrel with index 55 gets
    // the last region, 63; later ones get -1, which stands for none.
    int region = FIRST_BARREL_REGION + int(m_Map.barrels.size());
    if (region >= 64) region = -1;
    m_Map.barrels.push_back({line.at(), 0, region, line.has("big")});
    m_Draft.obstacles.push_back({Shape2D::circle(line.has("big") ? 1 : 0.6_fp), line.at(), 0, region});
  }
  void placeRegion(const MapLine& line) {
    int number = line.value("number").floor();
    if (number < 0 || number >= FIRST_BARREL_REGION) return mistake(line, "regions are numbered from 0 to 7");
    m_Draft.obstacles.push_back(
        {Shape2D::box(line.halfSize()), line.at(), radians(line.value("turned")), number, true});
  }
  // Ground that ends a step of the tutorial when the player enters it.
  void placeStep(const MapLine& line) { addLimited(line, Layers::DEFAULT, true); }
  // A wall that is open only in its step of the tutorial.
  void placeGate(const MapLine& line) { addLimited(line, Layers::LOW_WALL, false); }
  void addLimited(const MapLine& line, uint8_t layer, bool isTrigger) {
    int step = line.value("number").floor();
    // A step and a gate with the same number share this asset. The cast holds because paths of
    // this form are requested here alone, with this type.
    auto& asset =
        static_cast<TutorialLimitedCollider&>(special<TutorialLimitedCollider>("Maps/step" + std::to_string(step)));
    asset.ignoreStep = TutorialProgress(step);
    m_Draft.colliders.push_back({.shape = Shape2D::box(line.halfSize()),
                                 .position = line.at(),
                                 .rotation = radians(line.value("turned")),
                                 .layer = layer,
                                 .isTrigger = isTrigger,
                                 .heights = {0, MapDraft::SKY},
                                 .name = line.word,
                                 .asset = asset.Id});
  }
  // A map has one middle point, so under a repeat the last copy's place stays.
  void placeCart(const MapLine& line) { m_Map.payloadPath.middlePoint = line.at(); }
  void placeStop(const MapLine& line) {
    // The copy's number chooses the path: under `halves` or `mirrored`, the line's own place goes
    // to path 0 and its counterpart to path 1. Checkpoints follow the order of the lines, and
    // stopLines grows in step with them.
    auto& path = m_Map.payloadPath.paths[size_t(m_Copy % 2)];
    path.checkpoints.push_back({line.at(), 0});
    m_Draft.stopLines[size_t(m_Copy % 2)].push_back(line.number);
    m_Draft.mustReach.push_back({line.number, line.at(), "the stop"});
  }

  const std::string& m_Name;
  CompiledMap& m_Result;
  GameMapData& m_Map;
  std::map<std::string, Piece> m_Pieces;
  std::vector<MapMistake> m_Mistakes;
  // Collects what can't be settled line by line. It is empty of meaning after finish().
  MapDraft m_Draft;
  // m_Copy is the copy being placed, from 0; placeHouse() and placeStop() read it, as the copied
  // line doesn't tell which one it is.
  int m_Copies = 1, m_Copy = 0;
  bool m_Mirrored = false;
};

// `repeat` and `piece` are absent because read() takes them before this table is searched.
const std::vector<Compiler::Word> Compiler::WORDS = {
    {"area", "size", &Compiler::placeArea},
    {"platform", "at size high turned?", &Compiler::placePlatform},
    {"ramp", "at size high from? turned?", &Compiler::placeRamp},
    {"deck", "at size high turned?", &Compiler::placeDeck},
    {"ladder", "at high from? wide? turned?", &Compiler::placeLadder},
    {"team", "at size turned? mode?", &Compiler::placeTeam},
    {"weapons", "at size? turned? mode?", &Compiler::placeWeapons},
    {"bonus", "at size? turned? mode?", &Compiler::placeBonus},
    {"zombies", "at size? turned? mode?", &Compiler::placeZombies},
    {"crate", "at size? turned? mode?", &Compiler::placeCrate},
    {"hole", "at size turned?", &Compiler::placeHole},
    {"barrel", "at big?", &Compiler::placeBarrel},
    {"pad", "at radius?", &Compiler::placePad},
    {"hold", "at radius", &Compiler::placeDominance},
    {"cart", "at", &Compiler::placeCart},
    {"stop", "at", &Compiler::placeStop},
    {"region", "at size number turned?", &Compiler::placeRegion},
    {"step", "at size number turned?", &Compiler::placeStep},
    {"gate", "at size number turned?", &Compiler::placeGate},
};
}  // namespace

// The pieces must be read before the map that uses them. The data is returned even if there were
// mistakes, so callers have to look at the list.
CompiledMap compileMap(const std::string& name, std::string_view pieces, std::string_view text) {
  CompiledMap result{std::make_unique<GameMapData>(), {}, {}};
  result.data->path = "Maps/" + name;
  Compiler compiler(name, result);
  compiler.read("pieces.txt", pieces);
  compiler.read(name + ".map", text);
  compiler.finish(name + ".map");
  return result;
}
