// Whole records for tests, a file for each of the record types beside: each function takes what matters to the case and
// fills in the rest.

export const AT = "2025-03-01 10:00:00";

export const OPERATOR = { operatorId: "usr_1", operatorName: "小李" };
