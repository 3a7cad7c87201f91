// What the tangents of a key amount to, given the keys beside it. Slopes and derivatives are in value units
// per second.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace fbxkit {

/// The slopes of the straight lines from a key to its neighbours. A neighbour at no positive distance counts
/// as missing; the slope to the other one then stands for both, and 0 when that is missing too.
struct FbxNeighbourSlopes {
    double in = 0;
    double out = 0;
    double across = 0;  // from the previous key to the next one
    bool hasPrevious = false;
    bool hasNext = false;
};

/// A tangent given by tension, continuity and bias.
struct FbxKeyTCB {
    double tension = 0;
    double continuity = 0;
    double bias = 0;
};

struct FbxKeyDerivatives {
    double left = 0;
    double right = 0;
};

/// Conversions between the kinds of tangents.
struct FbxKeyTangentMath {
    /// The seconds from one time to another, whatever their distance.
    static double SecondsBetween(std::int64_t from, std::int64_t to);
    static FbxNeighbourSlopes NeighbourSlopes(std::span<const std::int64_t> times,
                                              std::span<const float> values, std::size_t index);

    // An automatic tangent has a number for each side that chooses between the neighbours' slopes: 100 is the
    // slope of that side, -100 that of the other one, 0 their mean. Beyond 500 and -500 it becomes steep.

    static double LeftDerivativeFromAuto(const FbxNeighbourSlopes& slopes, double number);
    static double RightDerivativeFromAuto(const FbxNeighbourSlopes& slopes, double number);
    /// The number of an automatic tangent that gives this derivative. A derivative of less than 1e-5 counts
    /// as 0.
    static double AutoFromLeftDerivative(const FbxNeighbourSlopes& slopes, double derivative);
    static double AutoFromRightDerivative(const FbxNeighbourSlopes& slopes, double derivative);
    /// The derivative, on both sides, of an automatic tangent that never leaves the range of the neighbours'
    /// values.
    static double ClampedAutoDerivative(const FbxNeighbourSlopes& slopes);

    static FbxKeyDerivatives DerivativesFromTCB(const FbxNeighbourSlopes& slopes, const FbxKeyTCB& tcb);
    /// The tension, continuity and bias that give these derivatives. The given tension stays unless only
    /// another one can do it.
    static FbxKeyTCB TCBFromDerivatives(const FbxNeighbourSlopes& slopes, FbxKeyDerivatives derivatives,
                                        double tension = 0);
};

}  // namespace fbxkit
