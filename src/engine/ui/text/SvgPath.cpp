#include "engine/ui/text/SvgPath.h"

#include <cairo.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

namespace engine {

namespace {

struct Point {
    double X = 0, Y = 0;
};

class PathReader {
public:
    PathReader(cairo_t* pen, std::string_view text) : _pen(pen), _text(text) {}

    bool Read() {
        while (SkipGaps()) {
            // Numbers without a letter before them repeat the last command.
            const bool hasLetter = std::isalpha(static_cast<unsigned char>(_text.front()));
            if (hasLetter) {
                _command = _text.front();
                _text.remove_prefix(1);
            }
            const bool hasCommand = _command != 0;
            if (!hasCommand || !Step()) return false;
            // Only the first point after an 'M' moves the pen. Lines lead to the further points.
            if (_command == 'M') _command = 'L';
            if (_command == 'm') _command = 'l';
        }
        return true;
    }

private:
    bool SkipGaps() {
        const std::size_t next = _text.find_first_not_of(" ,\t\r\n");
        _text.remove_prefix(std::min(next, _text.size()));
        return !_text.empty();
    }

    bool Number(double& value) {
        if (!SkipGaps()) return false;
        if (_text.front() == '+') _text.remove_prefix(1);
        const auto result = std::from_chars(_text.data(), _text.data() + _text.size(), value);
        if (result.ec != std::errc()) return false;
        _text.remove_prefix(static_cast<std::size_t>(result.ptr - _text.data()));
        return true;
    }

    // An arc's flag is a single digit: the next number may follow it without a gap.
    bool Flag(bool& value) {
        if (!SkipGaps() || (_text.front() != '0' && _text.front() != '1')) return false;
        value = _text.front() == '1';
        _text.remove_prefix(1);
        return true;
    }

    bool ReadPoint(Point& point) {
        if (!Number(point.X) || !Number(point.Y)) return false;
        if (IsRelative()) point = {point.X + _at.X, point.Y + _at.Y};
        return true;
    }

    bool IsRelative() const { return _command >= 'a'; }

    void Curve(Point a, Point b, Point end) {
        cairo_curve_to(_pen, a.X, a.Y, b.X, b.Y, end.X, end.Y);
        _handle = b;
        _at = end;
    }

    // Draws a curve that has a single handle, `middle`. The pen only knows curves with two handles: the curve is the
    // same when each of them lies two thirds of the way from an end to `middle`.
    void Quadratic(Point middle, Point end) {
        const Point from = _at;
        Curve({from.X + (middle.X - from.X) * 2 / 3, from.Y + (middle.Y - from.Y) * 2 / 3},
              {end.X + (middle.X - end.X) * 2 / 3, end.Y + (middle.Y - end.Y) * 2 / 3}, end);
        _handle = middle;  // the next curve may continue this one, and then mirrors its single handle
    }

    // The first handle of a curve that continues the last curve without a corner: the last curve's handle, mirrored at
    // the pen. If the command before this one isn't among `commands`, there is no curve to continue, and the handle
    // lies at the pen.
    Point Mirrored(const char* commands) const {
        const bool continues = std::string_view(commands).find(_previous) != std::string_view::npos;
        return continues ? Point{2 * _at.X - _handle.X, 2 * _at.Y - _handle.Y} : _at;
    }

    bool Arc() {
        double rx = 0, ry = 0, degrees = 0;
        bool large = false, sweep = false;
        Point end;
        if (!Number(rx) || !Number(ry) || !Number(degrees) || !Flag(large) || !Flag(sweep) || !ReadPoint(end))
            return false;
        const bool leadsNowhere = end.X == _at.X && end.Y == _at.Y;
        if (leadsNowhere) return true;
        rx = std::abs(rx);
        ry = std::abs(ry);
        if (rx == 0 || ry == 0) {
            cairo_line_to(_pen, end.X, end.Y);
            _at = end;
            return true;
        }
        const double turn = degrees * M_PI / 180;
        const double c = std::cos(turn), s = std::sin(turn);
        // The next values are coordinates along the axes of the ellipse, which may be turned. Their origin is the
        // middle between the two ends of the arc. So (x, y) is the start of the arc, (-x, -y) is its end, and (cx, cy)
        // is the centre of the ellipse. When the radii are too short for an ellipse through both ends, they are
        // stretched.
        const double dx = (_at.X - end.X) / 2, dy = (_at.Y - end.Y) / 2;
        const double x = c * dx + s * dy, y = -s * dx + c * dy;
        const double stretch = std::max(1.0, std::sqrt(x * x / (rx * rx) + y * y / (ry * ry)));
        rx *= stretch;
        ry *= stretch;
        // Says how far the centre lies from the middle between the ends.
        double offset = std::sqrt(std::max(0.0, rx * rx * ry * ry / (rx * rx * y * y + ry * ry * x * x) - 1));
        // Two ellipses lead through both ends, with their centres on opposite sides. The flags choose one of them.
        if (large == sweep) offset = -offset;
        const double cx = offset * rx * y / ry, cy = -offset * ry * x / rx;
        // Below, the pen is scaled by the radii, so that it draws the ellipse as a circle with the radius 1. These are
        // the angles on this circle at which the arc starts and ends.
        const double from = std::atan2((y - cy) / ry, (x - cx) / rx), to = std::atan2((-y - cy) / ry, (-x - cx) / rx);
        cairo_save(_pen);
        cairo_translate(_pen, c * cx - s * cy + (_at.X + end.X) / 2, s * cx + c * cy + (_at.Y + end.Y) / 2);
        cairo_rotate(_pen, turn);
        cairo_scale(_pen, rx, ry);
        (sweep ? cairo_arc : cairo_arc_negative)(_pen, 0, 0, 1, from, to);
        cairo_restore(_pen);
        _at = end;
        return true;
    }

    // Draws one command with the numbers that follow it. False when one of them is missing.
    bool Step() {
        Point a, b, end;
        const char command = static_cast<char>(std::toupper(_command));
        switch (command) {
            case 'M':
                if (!ReadPoint(end)) return false;
                cairo_move_to(_pen, end.X, end.Y);
                _at = _start = end;
                break;
            case 'L':
                if (!ReadPoint(end)) return false;
                LineTo(end);
                break;
            case 'H':
                if (!Number(end.X)) return false;
                LineTo({IsRelative() ? end.X + _at.X : end.X, _at.Y});
                break;
            case 'V':
                if (!Number(end.Y)) return false;
                LineTo({_at.X, IsRelative() ? end.Y + _at.Y : end.Y});
                break;
            case 'C':
                if (!ReadPoint(a) || !ReadPoint(b) || !ReadPoint(end)) return false;
                Curve(a, b, end);
                break;
            case 'S':
                a = Mirrored("CS");
                if (!ReadPoint(b) || !ReadPoint(end)) return false;
                Curve(a, b, end);
                break;
            case 'Q':
                if (!ReadPoint(a) || !ReadPoint(end)) return false;
                Quadratic(a, end);
                break;
            case 'T':
                a = Mirrored("QT");
                if (!ReadPoint(end)) return false;
                Quadratic(a, end);
                break;
            case 'A':
                if (!Arc()) return false;
                break;
            case 'Z':
                cairo_close_path(_pen);
                _at = _start;
                _command = 0;  // a command must follow, no numbers
                break;
            default:
                return false;
        }
        _previous = command;
        return true;
    }

    void LineTo(Point end) {
        cairo_line_to(_pen, end.X, end.Y);
        _at = end;
    }

    cairo_t* _pen;
    std::string_view _text;
    Point _at, _start, _handle;
    char _command = 0, _previous = 0;
};

}  // namespace

bool AddSvgPath(_cairo* pen, std::string_view path) { return PathReader(pen, path).Read(); }

}  // namespace engine
