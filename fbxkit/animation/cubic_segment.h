#pragma once

#include <cmath>

namespace fbxkit {

/// The cubic way between two keys: a Bezier curve in time and value. Time runs from 0 to 1 and, with weights
/// within their limits, never backwards.
struct FbxCubicSegment {
    double seconds = 0;
    double values[4] = {};
    double rightWeight = 1.0 / 3;
    double leftWeight = 1.0 / 3;
    bool isWeighted = false;

    double Value(double s) const { return Bezier(values[0], values[1], values[2], values[3], s); }
    /// The slope at a parameter, in value units per second.
    double Derivative(double s) const {
        const double speed = TimeDerivative(s);
        return speed > 1e-9
                   ? BezierDerivative(values[0], values[1], values[2], values[3], s) / (speed * seconds)
                   : 0;
    }
    double TimeDerivative(double s) const { return BezierDerivative(0, rightWeight, 1 - leftWeight, 1, s); }

    /// The parameter at a time from 0 to 1.
    double Solve(double time) const {
        if (!isWeighted) return time;
        double low = 0, high = 1, s = time;
        for (int step = 0; step < 100; ++step) {
            const double error = Bezier(0, rightWeight, 1 - leftWeight, 1, s) - time;
            if (std::fabs(error) < 1e-12) break;
            (error > 0 ? high : low) = s;
            const double next = s - error / TimeDerivative(s);
            s = next > low && next < high ? next : (low + high) / 2;
        }
        return s;
    }

private:
    static double Bezier(double p0, double p1, double p2, double p3, double s) {
        const double r = 1 - s;
        return r * r * r * p0 + 3 * r * s * (r * p1 + s * p2) + s * s * s * p3;
    }
    static double BezierDerivative(double p0, double p1, double p2, double p3, double s) {
        const double r = 1 - s;
        return 3 * (r * r * (p1 - p0) + 2 * r * s * (p2 - p1) + s * s * (p3 - p2));
    }
};

}  // namespace fbxkit
