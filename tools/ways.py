"""The other way of a track that parts and meets again, for lay-tracks: it writes the template of such a track.

A layout's "Second" says where it leaves the main road and joins it again (From, To), how far to the right it runs
(Aside) and how long it takes to get there (Swing); where it leaves the ground (Ramp: start, length and height), for how
many metres there is nothing (Gap), and the landing (Fall). All that along a straight.
"""
import json
import math

FENCE = 11.46    # metres from a road's centre to its fence, at the height of a car
MAP = 7          # half the width of the drivers' map
ROUTE_STEP = 15  # metres between two points that drivers go to
GATES = 22       # metres between two checkpoints
GRID = 40        # metres before the line that cars wait on
LINE = 62        # metres from the track's start
SUNK = 0.04      # metres by which the side road lies lower where both are one
LEAD = 30        # metres before the fences meet in which cars are led past
LEVEL = 10       # metres before the roads part from which the main one lies level
OVERLAP = 6      # metres by which its ends reach into the main road
LANES = [["Bridge", 0], ["Bridge, left", -2.5], ["Leap", 0], ["Bridge, right", 2.5], ["Leap, right", 1.5]]


def smooth(t):
    t = max(0.0, min(1.0, t))
    return t * t * (3 - 2 * t)


def numbers(*values):
    return [round(value, 3) for value in values]


class SecondWay:
    def __init__(self, layout, road, heights):
        self.plan, self.road, self.heights = layout["Second"], road, heights
        self.bridge = next(bridge for bridge in layout["Bridges"] if self.plan["From"] < bridge[0] < self.plan["To"])
        start, length, _ = self.plan["Ramp"]
        self.lip, self.landing = start + length, start + length + self.plan["Gap"]
        self.nose, self.tail = self.cross(1), self.cross(-1)
        # The main road has no fence on that side where the other one joins it.
        self.mouths = [(self.plan["From"] + 2, self.nose[1]), (self.tail[1], self.plan["To"] + 2)]

        # Where both roads lie in one, they must rise alike: knots that stand close leave them no choice.
        swing = range(0, int(self.plan["Swing"]) + 15, 15)
        self.knots = [self.plan["From"] + d for d in swing] + [self.plan["To"] - d for d in swing]
        # A bend's bank must be over before the side road begins, or its end is a step across the road.
        self.knots.append(self.plan["From"] - LEVEL)
        if road.bank(self.plan["From"] - LEVEL):
            raise ValueError("the road is still banked where it parts")

    def aside(self, d):
        plan = self.plan
        leaves, returns = smooth((d - plan["From"]) / plan["Swing"]), smooth((plan["To"] - d) / plan["Swing"])
        # A hand outside at first and inside at last: no fence begins in the way of a car that scrapes along the other.
        hand = 0.06 * (1 - 2 * smooth((d - plan["From"]) / (plan["To"] - plan["From"])))
        return plan["Aside"] * min(leaves, returns) + hand

    def turn(self, d):
        return math.atan2(self.aside(d + 0.1) - self.aside(d - 0.1), 0.2)

    def rise(self, d):
        start, length, height = self.plan["Ramp"]
        if d <= self.lip:
            up = max(0.0, (d - start) / length)
            return height * (up * up + up) / 2
        return height * 0.5 * (1 - smooth((d - self.landing) / self.plan["Fall"]))

    def cross(self, side):
        """Where its left fence meets the main road's right one: metres along it, and along the main road."""
        at = self.plan["From"] if side > 0 else self.plan["To"]
        while self.aside(at) - FENCE * math.cos(self.turn(at)) < FENCE:
            at += 0.05 * side
        return at, at + FENCE * math.sin(self.turn(at))

    def point(self, d, across=0.0, lift=0.0):
        (x, z), heading, _ = self.road.at(d % self.road.length)
        heading += self.turn(d) if across else 0
        own = self.aside(d)
        (_, main, _) = self.road.at(d % self.road.length)
        return (x + math.cos(main) * own + math.cos(heading) * across, self.heights.at(d) + self.rise(d) + lift,
                z - math.sin(main) * own - math.sin(heading) * across)

    def main(self, d, across=0.0, lift=0.0):
        (x, z), heading, _ = self.road.at(d % self.road.length)
        return x + math.cos(heading) * across, self.heights.at(d) + lift, z - math.sin(heading) * across

    def piece(self, name, start, end, mouth):
        """A road of its own along that span; `mouth` is the part of it that is one with the main road."""
        count = math.ceil((end - start) / 9)
        step = (end - start) / count
        shared = lambda d: 1 - smooth((self.aside(d) - 19) / 6)
        at = lambda d: self.point(d, 0, -SUNK * shared(d))
        # It turns off a slope, and must lie in that plane as long as both are one.
        bank = lambda d: math.degrees(self.heights.slope(d, 1) * math.sin(self.turn(d))) * shared(d)
        knots, lengths = [], [0.0]
        for i in range(count + 1):
            d = start + i * step
            here = at(d)
            # Nothing bends past an end: there the road goes on as it came.
            before, after = at(max(d - 0.1, start)), at(min(d + 0.1, end))
            span = min(d + 0.1, end) - max(d - 0.1, start)
            reach = [(b - a) / span * step / 3 for a, b in zip(before, after)]
            knots.append((here, [a - r for a, r in zip(here, reach)], [a + r for a, r in zip(here, reach)], bank(d)))
            if i:
                (a, _, b, _), (e, c, _, _) = knots[i - 1], knots[i]
                curve = [[(1 - t) ** 3 * p + 3 * (1 - t) ** 2 * t * q + 3 * (1 - t) * t * t * r + t ** 3 * s
                          for p, q, r, s in zip(a, b, c, e)] for t in (k / 20 for k in range(21))]
                lengths.append(lengths[-1] + sum(math.dist(p, q) for p, q in zip(curve, curve[1:])))

        def share(d):
            i = min(count - 1, max(0, int((d - start) / step)))
            return (lengths[i] + (lengths[i + 1] - lengths[i]) * ((d - start) / step - i)) / lengths[-1]

        bridge = numbers(*(max(0, min(1, share(end))) for end in self.bridge))
        return {"name": name, "position": [0, 0.05, 0], "components": {
            "SplineShape": {"Splines": [{"Knots": [
                {"Position": numbers(*here), "InHandle": numbers(*before), "OutHandle": numbers(*after),
                 "Twist": round(twist, 2)} for here, before, after, twist in knots]}]},
            "ElementLoft": {},
            "RoadLoft": {"Bridges": [bridge], "Mouths": [{"From": round(max(-1, share(mouth[0])), 5),
                                                          "To": round(min(2, share(mouth[1])), 5), "IsLeft": True}]}}}

    def end(self, name, d, turn):
        """Stripes and flags where the road ends in the air; they face the gap."""
        return {"name": name, "position": numbers(*self.point(d, 0, 0.05)),
                "rotation": numbers(0, math.degrees(self.road.at(d)[1]) + turn, 0),
                "components": {"SceneryPiece": {"Model": "leap-end"}}}

    def sketch(self):
        """What a drawing of the track shows of it, in metres."""
        return {"otherWayFrom": self.plan["From"], "otherWayTo": self.plan["To"], "otherWayAside": self.plan["Aside"]}

    def gates(self):
        plan, places, d = self.plan, [], LINE + GATES
        while d < self.road.length + LINE - GRID:
            places.append(d % self.road.length)
            d += GATES
        for number, d in enumerate(places, 1):
            wide = self.aside(d) if plan["From"] < d < plan["To"] else 0
            size = [round(30 + wide, 2), 18 if wide else 12, 3]
            yield self.zone(f"Checkpoint {number}", d, [round(wide / 2, 2), 5 if wide else 3.5, 0], size,
                            {"LapCheckPoint": {}})

    def zone(self, name, d, center, size, components):
        """Across both ways; a car that comes back to it stands on the main road."""
        return {"name": name, "layer": 2, "position": numbers(*self.main(d)),
                "rotation": numbers(0, math.degrees(self.road.at(d)[1]), 0),
                "components": {"BoxCollider": {"Center": center, "Size": size, "IsTrigger": True}} | components}

    def fork(self):
        """Its volume is as wide as a car's way to the tip, and as long as it needs to be led past."""
        at = self.nose[1]
        (x, z), heading, _ = self.road.at(at)
        return {"name": "Nose", "layer": 2,
                "position": numbers(x + math.cos(heading) * FENCE, self.heights.at(at), z - math.sin(heading) * FENCE),
                "rotation": numbers(0, math.degrees(heading), 0),
                "components": {"BoxCollider": {"Center": [0, 1.5, -LEAD / 2], "Size": [5, 3, LEAD], "IsTrigger": True},
                               "ForkNose": {}}}

    def routes(self):
        count = int(self.road.length / ROUTE_STEP) - 1
        for name, lane in LANES:
            points = []
            for i in range(count):
                d = (LINE + (i + 2) * ROUTE_STEP) % self.road.length
                leaps = name.startswith("Leap") and self.plan["From"] < d < self.plan["To"]
                points.append(numbers(*(self.point if leaps else self.main)(d, lane)))
            yield {"name": name,
                   "components": {"Drv_AIWaypointsContainer": {"waypoints": [str(i) for i in range(1, count + 1)]}},
                   "children": [{"name": str(i), "position": point} for i, point in enumerate(points, 1)]}

    def map(self):
        """A strip along both ways. It parts where their own strips do, well before the fences meet."""
        points, corners = [], []

        def add(*at):
            points.append(numbers(*at))
            return len(points) - 1

        def join(before, after):
            (a, b), (c, d) = before, after
            corners.extend([a, c, d, a, d, b])

        def edges(d):
            half = MAP / math.cos(self.turn(d))
            return self.aside(d) - half, self.aside(d) + half

        plan, last, last_side = self.plan, None, None
        first = None
        d, step = 0.0, self.road.length / math.ceil(self.road.length / 8)
        for i in range(math.ceil(self.road.length / 8)):
            d = i * step
            is_beside = plan["From"] < d < plan["To"]
            inner, outer = edges(d) if is_beside else (0, MAP)
            if not is_beside or inner < MAP:
                right = add(*self.main(d, max(outer, MAP)))
                strip = (add(*self.main(d, -MAP)), right)
                if last_side:
                    corners.extend([last[0], strip[0], last[1], last[1], strip[0], strip[1],
                                    last[1], strip[1], last_side[0], last_side[0], strip[1], last_side[1]])
                    last_side = None
                elif last:
                    join(last, strip)
            else:
                strip = (add(*self.main(d, -MAP)), add(*self.main(d, MAP)))
                rise = self.rise(d)
                side = (add(*self.main(d, inner, rise)), add(*self.main(d, outer, rise)))
                if last_side:
                    join(last, strip)
                    join(last_side, side)
                else:
                    corners.extend([last[0], strip[0], strip[1], last[0], strip[1], last[1],
                                    last[1], strip[1], side[0], last[1], side[0], side[1]])
                last_side = side
            first = first or strip
            last = strip
        join(last, first)
        return {"Points": points, "Corners": corners}

    def template(self, name):
        plan = self.plan
        near, far = self.bridge
        middle, wide = plan["Aside"] / 2, plan["Aside"] + 60
        fog = lambda key, d, more: self.zone(key, d, [middle, 8, 0], [wide, 30, 4], {"SetFogColor": more})
        (x, y, z), heading = self.main(LINE), self.road.at(LINE)[1]
        return {
            "name": name,
            "components": {"PrebakedNavMesh": {"NavMeshData": self.map(), "AgentRadius": 1.6,
                                               "WaypointContainers": [lane for lane, _ in LANES]}},
            "children": [
                {"name": "Goal", "include": "themes/parts/goal", "position": numbers(x, y, z),
                 "rotation": numbers(0, math.degrees(heading), 0)},
                self.piece("To the leap", plan["From"] - OVERLAP, self.lip, (0, self.nose[0])),
                self.piece("From the leap", self.landing, plan["To"] + OVERLAP, (self.tail[0], plan["To"] + 2 * OVERLAP)),
                self.end("Lip", self.lip, 0), self.end("Landing", self.landing, -180),
                self.zone("Depth", (near + far) / 2, [middle, -22, 0], [wide, 26, far - near], {"Killzone": {}}),
                fog("Clear air", plan["To"] + 20, plan["Air"] | {"IsDefault": True}),
                fog("Canyon air", plan["From"] + plan["Swing"], plan["CanyonAir"]),
                self.fork(), *self.gates(), *self.routes()]}

    def write(self, path):
        """Each child on a line of its own."""
        template = self.template(path.stem)
        line = lambda value: json.dumps(value, separators=(",", ":"))
        text = f'{{\n"name": {line(template["name"])},\n"components": {line(template["components"])},\n"children": [\n'
        path.parent.mkdir(exist_ok=True)
        path.write_text(text + ",\n".join(map(line, template["children"])) + "\n]\n}\n")
