#include "engine/shapes/NavMesh.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <tuple>

#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<NavAgent> agent("NavAgent");

// Twice the area of a, b, c seen from above; positive when c lies to the right of the way from a to b.
static float SideOf(Vector3 a, Vector3 b, Vector3 c) { return (b.Z - a.Z) * (c.X - a.X) - (b.X - a.X) * (c.Z - a.Z); }

static float FlatDistance(Vector3 a, Vector3 b) { return std::hypot(a.X - b.X, a.Z - b.Z); }

std::shared_ptr<NavMesh> NavMesh::Build(const std::vector<Source>& sources, const Bounds& bounds,
                                        const Settings& settings) {
    auto mesh = std::make_shared<NavMesh>();
    mesh->_settings = settings;
    // Triangles share a point where their corners are within about two centimetres.
    std::map<std::tuple<int, int, int>, int> known;
    const auto pointAt = [&](Vector3 p) {
        const auto step = [](float x) { return static_cast<int>(std::lround(x * 50)); };
        const auto [entry, isNew] =
            known.try_emplace({step(p.X), step(p.Y), step(p.Z)}, static_cast<int>(mesh->_points.size()));
        if (isNew) mesh->_points.push_back(p);
        return entry->second;
    };
    // The steeper the ground, the smaller is the Y of its normal.
    const float leastNormalY = std::cos(settings.Slope * DegreesToRadians) - 1e-4f;
    for (const Source& source : sources) {
        constexpr int ForAgents = 0;
        if (!source.Shape || source.Area != ForAgents) continue;
        const auto corner = [&](std::size_t i) {
            return source.Place.Point(source.Shape->Vertices[source.Shape->Indices[i]].Position);
        };
        for (std::size_t i = 0; i + 2 < source.Shape->Indices.size(); i += 3) {
            const Vector3 a = corner(i), b = corner(i + 1), c = corner(i + 2);
            const Vector3 center = (a + b + c) / 3;
            const bool outside =
                !bounds.IsEmpty() && (center.X < bounds.Min.X || center.X > bounds.Max.X || center.Y < bounds.Min.Y ||
                                      center.Y > bounds.Max.Y || center.Z < bounds.Min.Z || center.Z > bounds.Max.Z);
            if (outside || Normalized(Cross(b - a, c - a)).Y < leastNormalY) continue;
            mesh->_triangles.push_back({{pointAt(a), pointAt(b), pointAt(c)}, {-1, -1, -1}, center});
        }
    }
    mesh->Join();
    return mesh;
}

std::shared_ptr<NavMesh> NavMesh::Load(const Baked& baked, const Settings& settings) {
    auto mesh = std::make_shared<NavMesh>();
    mesh->_settings = settings;
    mesh->_points = baked.Points;
    const auto isPoint = [&](int i) { return i >= 0 && i < static_cast<int>(baked.Points.size()); };
    for (std::size_t i = 0; i + 2 < baked.Corners.size(); i += 3) {
        const int a = baked.Corners[i], b = baked.Corners[i + 1], c = baked.Corners[i + 2];
        if (!isPoint(a) || !isPoint(b) || !isPoint(c)) continue;
        const Vector3 center = (mesh->_points[a] + mesh->_points[b] + mesh->_points[c]) / 3;
        mesh->_triangles.push_back({{a, b, c}, {-1, -1, -1}, center});
    }
    mesh->Join();
    return mesh;
}

NavMesh::Baked NavMesh::Bake() const {
    Baked baked{_points, {}};
    for (const Triangle& triangle : _triangles)
        baked.Corners.insert(baked.Corners.end(), std::begin(triangle.Corners), std::end(triangle.Corners));
    return baked;
}

void NavMesh::Join() {
    struct Edge {
        int Triangle, Number;  // `Number` counts the triangle's edges from 0
    };
    std::map<std::pair<int, int>, Edge> edges;  // by the points from which and to which they run
    for (int t = 0; t < static_cast<int>(_triangles.size()); ++t)
        for (int e = 0; e < 3; ++e) {
            const int from = _triangles[t].Corners[e], to = _triangles[t].Corners[(e + 1) % 3];
            // In the triangle on the other side, a shared edge runs the other way.
            const auto found = edges.find({to, from});
            if (found == edges.end()) {
                edges[{from, to}] = {t, e};
                continue;
            }
            const Edge& opposite = found->second;
            _triangles[t].Neighbours[e] = opposite.Triangle;
            _triangles[opposite.Triangle].Neighbours[opposite.Number] = t;
        }
}

bool NavMesh::Contains(const Triangle& triangle, Vector3 point) const {
    const Vector3 a = _points[triangle.Corners[0]], b = _points[triangle.Corners[1]], c = _points[triangle.Corners[2]];
    if (SideOf(a, b, point) < -1e-3f || SideOf(b, c, point) < -1e-3f || SideOf(c, a, point) < -1e-3f) return false;
    const Vector3 normal = Cross(b - a, c - a);
    const float height = a.Y - (normal.X * (point.X - a.X) + normal.Z * (point.Z - a.Z)) / normal.Y;
    return std::abs(point.Y - height) <= _settings.Climb;
}

int NavMesh::FindNear(Vector3 point, int triangle) const {
    if (triangle < 0 || triangle >= static_cast<int>(_triangles.size())) return -1;
    if (Contains(_triangles[triangle], point)) return triangle;
    for (const int near : _triangles[triangle].Neighbours) {
        if (near < 0) continue;
        if (Contains(_triangles[near], point)) return near;
        for (const int next : _triangles[near].Neighbours)
            if (next >= 0 && Contains(_triangles[next], point)) return next;
    }
    return -1;
}

int NavMesh::Find(Vector3 point, int guess) const {
    // A moving agent is nearly always where it was, or next door.
    if (const int near = FindNear(point, guess); near >= 0) return near;
    // Under a low bridge, two triangles may contain the point. The triangle nearer to its height counts.
    int found = -1;
    float least = 0;
    for (int t = 0; t < static_cast<int>(_triangles.size()); ++t) {
        const float away = std::abs(_triangles[t].Center.Y - point.Y);
        if ((found >= 0 && away >= least) || !Contains(_triangles[t], point)) continue;
        found = t;
        least = away;
    }
    return found;
}

Vector3 NavMesh::Nearest(Vector3 point, int& triangle) const {
    triangle = -1;
    Vector3 nearest = point;
    float least = 1e30f;
    for (int t = 0; t < static_cast<int>(_triangles.size()); ++t)
        for (int e = 0; e < 3; ++e) {
            if (_triangles[t].Neighbours[e] >= 0) continue;  // only the rim can be nearest from outside
            const Vector3 a = _points[_triangles[t].Corners[e]];
            const Vector3 edge = _points[_triangles[t].Corners[(e + 1) % 3]] - a;
            const Vector3 on = a + edge * Clamp01(Dot(point - a, edge) / std::max(Dot(edge, edge), 1e-6f));
            const float distance = Length(on - point);
            if (distance >= least) continue;
            least = distance;
            nearest = on;
            triangle = t;
        }
    return nearest;
}

bool NavMesh::FirstCorner(int start, Vector3 from, int end, Vector3 target, Chain& chain, Vector3& corner) const {
    if (start < 0 || end < 0) return false;
    corner = target;
    if (start == end) return true;
    if (chain.Start != start || chain.End != end) FindChain(start, end, from, chain);
    if (chain.Next[start] < 0) return false;
    corner = PullString(start, end, chain.Next, from, target);
    return true;
}

void NavMesh::FindChain(int start, int end, Vector3 from, Chain& chain) const {
    static std::vector<float> wayToTarget;  // from each triangle, in metres: the shortest that was found so far
    wayToTarget.assign(_triangles.size(), 1e30f);
    struct Step {
        float Estimate;  // metres from the target to this triangle, and from there straight to the start
        int Triangle;
        bool operator>(const Step& other) const { return Estimate > other.Estimate; }
    };
    chain.Start = start;
    chain.End = end;
    chain.Next.assign(_triangles.size(), -1);
    static std::vector<Step> toVisit;  // a heap: the search goes on where the estimate is smallest
    toVisit.clear();
    const auto push = [](Step step) {
        toVisit.push_back(step);
        std::push_heap(toVisit.begin(), toVisit.end(), std::greater<>());
    };
    // Searched from the target, so that the chain can be walked from the start.
    wayToTarget[end] = 0;
    push({0, end});
    while (!toVisit.empty() && toVisit.front().Triangle != start) {
        const int at = toVisit.front().Triangle;
        std::pop_heap(toVisit.begin(), toVisit.end(), std::greater<>());
        toVisit.pop_back();
        for (const int neighbour : _triangles[at].Neighbours) {
            if (neighbour < 0) continue;
            const float way = wayToTarget[at] + FlatDistance(_triangles[at].Center, _triangles[neighbour].Center);
            if (way >= wayToTarget[neighbour]) continue;
            wayToTarget[neighbour] = way;
            chain.Next[neighbour] = at;
            push({way + FlatDistance(_triangles[neighbour].Center, from), neighbour});
        }
    }
}

Vector3 NavMesh::PullString(int start, int end, const std::vector<int>& next, Vector3 from, Vector3 target) const {
    // A string is pulled tight from `from` to the target, across the edges between the triangles. It runs straight as
    // long as it fits between `left` and `right`, the opening.
    Vector3 left = from, right = from;
    for (int at = start; at != end; at = next[at]) {
        const Triangle& triangle = _triangles[at];
        const int edge = triangle.Neighbours[0] == next[at] ? 0 : triangle.Neighbours[1] == next[at] ? 1 : 2;
        // Seen from inside a clockwise triangle, an edge runs from left to right.
        Vector3 nextLeft = _points[triangle.Corners[edge]], nextRight = _points[triangle.Corners[(edge + 1) % 3]];
        const Vector3 across = nextRight - nextLeft;
        // Both ends of the edge give way by the Clearance, but a passage always stays open between them.
        const Vector3 narrower = across * std::min(0.4f, _settings.Clearance / std::max(Length(across), 1e-3f));
        nextLeft += narrower;
        nextRight -= narrower;
        if (at == start) {
            left = nextLeft;
            right = nextRight;
            continue;
        }
        // When the whole edge lies to the left of the opening, the string turns at `left`; on the right likewise.
        if (SideOf(from, left, nextRight) < 0) return left;
        if (SideOf(from, right, nextLeft) > 0) return right;
        // Otherwise the edge may narrow the opening.
        if (SideOf(from, right, nextRight) <= 0) right = nextRight;
        if (SideOf(from, left, nextLeft) >= 0) left = nextLeft;
    }
    if (SideOf(from, left, target) < 0) return left;
    if (SideOf(from, right, target) > 0) return right;
    return target;
}

static std::vector<std::shared_ptr<const NavMesh>>& Added() {
    static std::vector<std::shared_ptr<const NavMesh>> added;
    return added;
}

void NavMesh::Add(std::shared_ptr<const NavMesh> mesh) {
    Remove(mesh);
    Added().push_back(std::move(mesh));
}

void NavMesh::Remove(const std::shared_ptr<const NavMesh>& mesh) { std::erase(Added(), mesh); }

const std::vector<std::shared_ptr<const NavMesh>>& NavMesh::All() { return Added(); }

int NavAgent::EndTriangle() {
    if (_endMesh != _mesh.get()) {
        _endMesh = _mesh.get();
        _end = _mesh->Find(_to);
    }
    return _end;
}

void NavAgent::FindWay() {
    const Vector3 position = Owner().Position();
    if (_hasLooked && position == _from && Destination == _to) return;
    _hasLooked = true;
    if (Destination != _to) _endMesh = nullptr;  // so that EndTriangle looks anew
    _from = position;
    _to = Destination;
    if (_mesh) _triangle = _mesh->Find(position, _triangle);
    for (std::size_t i = 0; _triangle < 0 && i < NavMesh::All().size(); ++i) {
        _triangle = NavMesh::All()[i]->Find(position);
        if (_triangle < 0) continue;
        _mesh = NavMesh::All()[i];
        _chain = {};
    }
    const bool isBesideMesh = _triangle < 0;
    if (isBesideMesh) return FindBack();  // _hasPath stays as it was
    _nearest = _triangle;
    Vector3 corner;
    _hasPath = _mesh->FirstCorner(_triangle, position, EndTriangle(), Destination, _chain, corner);
    // An agent without a path keeps its velocity.
    if (_hasPath) _velocity = Normalized(corner - position) * Speed;
}

// The agent doesn't drive straight to the nearest point of the rim, but to a place further along its way.
void NavAgent::FindBack() {
    constexpr float SecondsAhead = 0.75f;  // that the agent would need from the rim to that place
    if (!_mesh) return;
    const Vector3 rim = _mesh->Nearest(_from, _nearest);  // also sets `_nearest`
    Vector3 corner;
    if (!_mesh->FirstCorner(_nearest, rim, EndTriangle(), _to, _chain, corner)) return;
    const Vector3 way = corner - rim;
    const Vector3 aim = rim + Normalized(way) * std::min(Length(way), Speed * SecondsAhead);
    _velocity = Normalized(aim - _from) * Speed;
}

Vector3 NavAgent::DesiredVelocity() {
    FindWay();
    return _velocity;
}

bool NavAgent::HasPath() {
    FindWay();
    return _hasPath;
}

bool NavAgent::IsOnNavMesh() {
    FindWay();
    return _triangle >= 0;
}

// The point lies near the agent, so only the triangles around the agent can be below it.
bool NavAgent::CanReach(Vector3 point) const { return _mesh && _mesh->FindNear(point, _nearest) >= 0; }

}  // namespace engine
