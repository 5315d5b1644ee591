import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { ProcessStarter } from "../system/processes.ts";
import { powerShellLiteral, runPowerShell } from "./powershell.ts";

/** What tells one kind of raw job from another. */
export interface RawJobKind {
  /** The job's name in the printer's queue. */
  documentName: string;
  folderName: string;
  fileName: string;
  /** Leaves the files of a failed job for support to look at. */
  keepsFailedJobs: boolean;
  /** The script's errors. They may name its variables `$printerName`, `$written` and `$length`. */
  failures: Record<"open" | "startDocument" | "startPage" | "write" | "partialWrite", string>;
}

const SPOOLER_INTEROP = `using System;
using System.Runtime.InteropServices;

public static class Spooler {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  public class DocumentInfo {
    [MarshalAs(UnmanagedType.LPWStr)] public string Name;
    [MarshalAs(UnmanagedType.LPWStr)] public string OutputFile;
    [MarshalAs(UnmanagedType.LPWStr)] public string DataType;
  }

  [DllImport("winspool.drv", CharSet = CharSet.Unicode, ExactSpelling = true)]
  public static extern bool OpenPrinterW(string name, out IntPtr printer, IntPtr defaults);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, ExactSpelling = true)]
  public static extern int StartDocPrinterW(IntPtr printer, int level, [In] DocumentInfo document);
  [DllImport("winspool.drv")] public static extern bool StartPagePrinter(IntPtr printer);
  [DllImport("winspool.drv")] public static extern bool WritePrinter(IntPtr printer, IntPtr bytes, int count, out int written);
  [DllImport("winspool.drv")] public static extern bool EndPagePrinter(IntPtr printer);
  [DllImport("winspool.drv")] public static extern bool EndDocPrinter(IntPtr printer);
  [DllImport("winspool.drv")] public static extern bool ClosePrinter(IntPtr printer);
}`;

function getRawPrintScript(jobPath: string, printerName: string, { documentName, failures }: RawJobKind): string {
  return `$ErrorActionPreference = 'Stop'
$printerName = ${powerShellLiteral(printerName)}
$bytes = [IO.File]::ReadAllBytes(${powerShellLiteral(jobPath)})
$length = $bytes.Length
Add-Type -TypeDefinition @'
${SPOOLER_INTEROP}
'@

$printer = [IntPtr]::Zero
if (-not [Spooler]::OpenPrinterW($printerName, [ref]$printer, [IntPtr]::Zero)) { throw "${failures.open}" }
try {
  $document = New-Object 'Spooler+DocumentInfo'
  $document.Name = ${powerShellLiteral(documentName)}
  $document.DataType = 'RAW'
  if ([Spooler]::StartDocPrinterW($printer, 1, $document) -eq 0) { throw "${failures.startDocument}" }
  try {
    if (-not [Spooler]::StartPagePrinter($printer)) { throw "${failures.startPage}" }
    $buffer = [Runtime.InteropServices.Marshal]::AllocHGlobal($length)
    try {
      [Runtime.InteropServices.Marshal]::Copy($bytes, 0, $buffer, $length)
      $written = 0
      if (-not [Spooler]::WritePrinter($printer, $buffer, $length, [ref]$written)) { throw "${failures.write}" }
      if ($written -ne $length) { throw "${failures.partialWrite}" }
    } finally {
      [Runtime.InteropServices.Marshal]::FreeHGlobal($buffer)
      [void][Spooler]::EndPagePrinter($printer)
    }
  } finally {
    [void][Spooler]::EndDocPrinter($printer)
  }
} finally {
  [void][Spooler]::ClosePrinter($printer)
}
'OK'
`;
}

/** Without it Windows PowerShell reads a script in the system's code page, where other bytes are quotes. */
const BYTE_ORDER_MARK = "\uFEFF";

/** Hands the bytes to the Windows spooler, which passes them to the printer as they are. */
export async function spoolRawJob(
  processes: ProcessStarter,
  kind: RawJobKind,
  printerName: string,
  bytes: Uint8Array,
): Promise<void> {
  // The script runs unchecked, so it lies in a fresh folder that only this user can write to.
  const folder = await mkdtemp(join(tmpdir(), `${kind.folderName}-`));
  const removeFolder = () => rm(folder, { recursive: true, force: true }).catch(() => {});
  try {
    const jobPath = join(folder, `${kind.fileName}-${Date.now()}.prn`);
    const scriptPath = join(folder, `print-raw-${Date.now()}.ps1`);
    await writeFile(jobPath, bytes);
    await writeFile(scriptPath, BYTE_ORDER_MARK + getRawPrintScript(jobPath, printerName, kind));
    await runPowerShell(processes, "-ExecutionPolicy", "Bypass", "-File", scriptPath);
  } catch (error) {
    if (!kind.keepsFailedJobs) await removeFolder();
    throw error;
  }
  await removeFolder();
}
