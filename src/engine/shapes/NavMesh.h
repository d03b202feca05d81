#pragma once

#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/shapes/Mesh.h"

namespace engine {

// The ground on which agents, such as the drivers of cars, find their way. It consists of the triangles of the meshes
// from which it is built, joined where they share an edge. A road has only a few long triangles, so a path along it
// costs next to nothing.
class NavMesh {
public:
    struct Source {
        std::shared_ptr<const Mesh> Shape;
        Matrix4 Place;
        int Area = 0;  // 0 for ground that agents may use; the rest is left out
    };
    struct Settings {
        float Climb = 0.75f;  // metres above or below the ground at which an agent still stands on it
        float Slope = 45;     // the steepest ground, in degrees
        // Where a way turns, it stays this many metres away from the rim. So an agent that cuts the corner a little
        // still has ground below it.
        float Clearance = 0;
    };

    // A finished mesh as a template keeps it.
    struct Baked {
        std::vector<Vector3> Points;
        std::vector<int> Corners;  // indices in Points, three for each triangle

        static void Describe(auto& type) {
            type.Field("Points", &Baked::Points);
            type.Field("Corners", &Baked::Corners);
        }
    };

    // Takes only the triangles whose centres lie inside the bounds. With empty bounds it takes all of them.
    static std::shared_ptr<NavMesh> Build(const std::vector<Source>& sources, const Bounds& bounds,
                                          const Settings& settings);

    // Leaves out a triangle when one of its corners names a point that doesn't exist.
    static std::shared_ptr<NavMesh> Load(const Baked& baked, const Settings& settings);
    Baked Bake() const;

    bool IsEmpty() const { return _triangles.empty(); }
    // The triangle below `point`; -1 when there is none. `guess` is the triangle around which to look first.
    int Find(Vector3 point, int guess = -1) const;
    // Like Find, but looks only at `triangle` and the triangles around it.
    int FindNear(Vector3 point, int triangle) const;
    // For a point outside the mesh: returns the place on the rim that lies nearest to `point`, and sets `triangle` to
    // the triangle at that place. When the mesh is empty, sets `triangle` to -1.
    Vector3 Nearest(Vector3 point, int& triangle) const;
    // The shortest way from triangle to triangle, by their centres.
    struct Chain {
        int Start = -1, End = -1;
        // For each triangle on the way, the triangle after it. Next[Start] is -1 when there is no way.
        std::vector<int> Next;
    };
    // Finds the shortest way to the target, and sets `corner` to the place where this way turns first, or to the target
    // when the way runs straight. False when no way leads to the target. `start` and `end` are the triangles on which
    // `from` and the target lie. Pass the same `chain` in each call: a new one is searched for only when `start` or
    // `end` has changed.
    bool FirstCorner(int start, Vector3 from, int end, Vector3 target, Chain& chain, Vector3& corner) const;

    // Adds a mesh for agents to walk on. A mesh that is added twice is listed only once.
    static void Add(std::shared_ptr<const NavMesh> mesh);
    static void Remove(const std::shared_ptr<const NavMesh>& mesh);
    static const std::vector<std::shared_ptr<const NavMesh>>& All();

private:
    struct Triangle {
        int Corners[3];
        // Neighbours[0] lies beyond the edge from Corners[0] to Corners[1], and so on; -1 where the mesh ends.
        int Neighbours[3] = {-1, -1, -1};
        Vector3 Center;
    };
    bool Contains(const Triangle& triangle, Vector3 point) const;
    void FindChain(int start, int end, Vector3 from, Chain& chain) const;
    // Pulls a string tight from `from` to the target, through the edges between the triangles on the way. Returns the
    // first corner that the string touches, or the target when it touches none.
    Vector3 PullString(int start, int end, const std::vector<int>& next, Vector3 from, Vector3 target) const;
    // Tells each triangle its neighbours.
    void Join();

    std::vector<Vector3> _points;
    std::vector<Triangle> _triangles;
    Settings _settings;
};

// Finds the way to its destination on a NavMesh. The agent doesn't move its object. Other code does that, and asks
// DesiredVelocity where the agent wants to go.
class NavAgent : public Component {
public:
    float Speed = 3.5f;  // metres a second
    Vector3 Destination;

    // The velocity along the shortest way. An agent beside the mesh is led back to the mesh. While no way leads to the
    // destination, the velocity stays as it was before; for a new agent it is zero.
    Vector3 DesiredVelocity();
    bool HasPath();
    bool IsOnNavMesh();
    // True when the mesh reaches that point, which must lie near the agent.
    bool CanReach(Vector3 point) const;

    static void Describe(auto& type) { type.Field("Speed", &NavAgent::Speed); }

private:
    // Looks for a way. When the agent and its destination are still where they were the last time, it does nothing.
    void FindWay();
    // Finds the way back onto the mesh, for an agent that has left it.
    void FindBack();
    // The destination's triangle on the mesh. It is looked for only after the destination or the mesh has changed.
    int EndTriangle();

    std::shared_ptr<const NavMesh> _mesh;  // the last mesh that the agent stood on
    int _triangle = -1;                    // the triangle below the agent; -1 while it is beside the mesh
    int _nearest = -1;                     // the triangle below the agent, or else the one nearest to it
    Vector3 _from, _to;                    // the agent's place and its destination when it last looked for a way
    Vector3 _velocity;                     // what DesiredVelocity returns
    int _end = -1;                         // the triangle of _to, on _endMesh
    const NavMesh* _endMesh = nullptr;
    NavMesh::Chain _chain;  // on _mesh
    bool _hasLooked = false;
    bool _hasPath = false;  // stays as it is while the agent is beside the mesh
};

}  // namespace engine
