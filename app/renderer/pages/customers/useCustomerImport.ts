import { useEffect, useRef, useState } from "react";
import { isAbortError } from "../../core/basics/abort";
import { messageOf } from "../../core/basics/texts";
import { readLegacyCustomerArchive } from "../../documents/imports/customerArchive";
import { parseCustomerImport } from "../../documents/imports/customerSheet";
import { useApp } from "../../state/useApp";
import { type ArchiveMergeResult, groupArchiveRecords } from "./archive/grouping";
import type { ParsedCustomers } from "./importPlan";

/** A file that was read and waits for the user's word. */
export type ReadCustomers =
  { kind: "sheet"; parsed: ParsedCustomers } | { kind: "archive"; result: ArchiveMergeResult; fileName: string };

export interface Reading {
  /** Lines of an archive, once they are known. */
  done?: number;
  total?: number;
}

/** Reads a file of customers, one at a time. Nothing is written. */
export function useCustomerImport() {
  const { toast } = useApp();
  const [reading, setReading] = useState<Reading | null>(null);
  const [read, setRead] = useState<ReadCustomers | null>(null);
  const leaving = useRef(new AbortController());
  useEffect(() => {
    const left = new AbortController();
    leaving.current = left;
    return () => left.abort();
  }, []);

  const readFile = async (file: File): Promise<ReadCustomers | undefined> => {
    const archive = await readLegacyCustomerArchive(file);
    if (archive.records.length === 0) return { kind: "sheet", parsed: await parseCustomerImport(file) };
    const { signal } = leaving.current;
    const onProgress = (done: number, total: number) => setReading({ done, total });
    const result = await groupArchiveRecords(archive.records, { signal, onProgress });
    const warnings = [...archive.errors, ...result.warnings];
    if (result.units.length > 0) return { kind: "archive", result: { ...result, warnings }, fileName: file.name };
    toast(archive.errors[0] ?? "文件里没有可导入的客户", "error");
  };

  const choose = async (file: File) => {
    const { signal } = leaving.current;
    setReading({});
    try {
      const found = await readFile(file);
      if (found) setRead(found);
    } catch (error) {
      if (!isAbortError(error) && !signal.aborted) toast(`读取文件失败：${messageOf(error)}`, "error");
    } finally {
      setReading(null);
    }
  };
  return { reading, read, choose, close: () => setRead(null) };
}
