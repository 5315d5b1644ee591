/**
 * Gives the size of an upright A4 sheet in millimetres and in points.
 */
export const A4_MM = { width: 210, height: 297 };

/**
 * There are 72 points to an inch: 210 / 25.4 × 72 ≈ 595.28.
 */
export const A4_POINTS = { width: 595.28, height: 841.89 };
